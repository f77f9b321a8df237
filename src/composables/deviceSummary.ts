/*
 * Turns a device's entry and its reported state into the texts, icons and colours of a card.
 */
import type { DeviceInfo } from '@/records/deviceRecord';
import { t } from '@/i18n';
import type { DeviceEntry } from '@/store/deviceTable';

/**
 * Ordered from the highest bound down, as the first one exceeded is taken: 61 looks full, 60 only
 * half full.
 */
const batteryLooks = [
  { above: 60, icon: 'i-carbon:battery-full', color: 'var(--good)' },
  { above: 40, icon: 'i-carbon:battery-half', color: 'var(--text)' },
  { above: 20, icon: 'i-carbon:battery-quarter', color: 'var(--accent-text)' },
  { above: 0, icon: 'i-carbon:battery-low', color: 'var(--bad)' },
];

/** Nothing for a device that has no battery. */
function batteryOf({ batteryLevel = 0, chargeStatus }: Partial<DeviceInfo>) {
  const isCharging = chargeStatus === 1;
  // A level of 0 exceeds no bound, so unless the device is charging there is no look and no
  // battery is shown.
  const look = isCharging
    ? { icon: 'i-carbon:battery-charging', color: 'var(--good)' }
    : batteryLooks.find(({ above }) => batteryLevel > above);
  return look && { icon: look.icon, color: look.color, isCharging, level: `${batteryLevel}%` };
}

/** A device in a few words, for the cards that stand for it. */
export function summaryOf({ device, keyboardConfig, mouseConfig }: DeviceEntry, info: Partial<DeviceInfo>) {
  // The keyboard's config goes before the mouse's; with neither, the device counts as wired.
  const isWireless = (keyboardConfig ?? mouseConfig)?.connectType === '2.4G';
  const suffix = keyboardConfig?.nameSuffix;
  return {
    name: [device.productName, suffix && t(suffix)].filter(Boolean).join(' '),
    isWireless,
    linkIcon: isWireless ? 'i-carbon:wifi' : 'i-carbon:usb',
    link: isWireless ? '2.4G' : t('wired-connect'),
    battery: batteryOf(info),
  };
}
