interface ViewIcon {
  icon: string;
  /** Class by which a supplier's own style sheet puts another drawing in its place. */
  supplierIcon?: string;
}

/** The symbol of each view that a device may offer, by its route. */
export const viewIcons: Record<string, ViewIcon> = {
  customKeys: { icon: 'i-carbon:keyboard', supplierIcon: 'custom-keys-icon' },
  lighting: { icon: 'i-carbon:light', supplierIcon: 'lighting-icon' },
  macro: { icon: 'i-carbon:flow', supplierIcon: 'macro-icon' },
  performance: { icon: 'i-carbon:meter-alt', supplierIcon: 'performance-icon' },
  trigger: { icon: 'i-carbon:down-to-bottom' },
  advancedKeys: { icon: 'i-carbon:layers', supplierIcon: 'advanced-keys-icon' },
  led: { icon: 'i-carbon:grid', supplierIcon: 'led-icon' },
  tft: { icon: 'i-carbon:screen' },
  community: { icon: 'i-carbon:group' },
  settings: { icon: 'i-carbon:settings', supplierIcon: 'settings-icon' },
  profiles: { icon: 'i-carbon:user-profile' },
  mouseKeys: { icon: 'i-carbon:cursor-1' },
  mouseDpi: { icon: 'i-carbon:meter-alt' },
  mouseLighting: { icon: 'i-carbon:light' },
  mouseParameter: { icon: 'i-carbon:settings-adjust' },
  mouseMacro: { icon: 'i-carbon:flow' },
  mouseSettings: { icon: 'i-carbon:settings' },
};
