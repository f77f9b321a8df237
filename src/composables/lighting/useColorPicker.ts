import { useResizeObserver } from '@vueuse/core';
import { computed, nextTick, onMounted, onUnmounted, reactive, ref, shallowRef, watch, type Ref } from 'vue';
import type { Rgb } from '@/records/deviceRecord';
import { convertHsvToRgb, convertRgbToHsv, hexToRgb, rgbToHex } from '@/utils/colors';

export const COLOR_PICKER_PRESETS = [
  '#000000',
  '#0000FF',
  '#00FFFF',
  '#00FF00',
  '#FFFF00',
  '#FF0000',
  '#FF00FF',
  '#FFFFFF',
];

export interface PickedColor {
  red: number;
  green: number;
  blue: number;
  rgb: Rgb;
  hexString: string;
}

export interface ColorPickerProps {
  width?: number;
  height?: number;
  /** Hex text or channels. */
  color?: string | Rgb;
  /** Of the element that holds the control: pickers shown together need different ones. */
  id?: string;
  customPresetColors?: string[];
  /** A wheel, or a box with a hue slider beside it. */
  pickerUi?: 'wheel' | 'boxHue';
  hueSliderSize?: number;
  adaptiveWidth?: boolean;
  minWidth?: number;
}

/** What the wheel or box shows. It keeps the hue of greys and the saturation of black, which channels lose. */
export interface ColorControl {
  hue: number;
  saturation: number;
  value: number;
  width: number;
}

interface EyeDropper {
  open: () => Promise<{ sRGBHex: string }>;
}

const HUE_GAP = 24;
const isHex = (text: string) => /^#([\da-f]{3}|[\da-f]{6})$/i.test(text);

const rgbOf = ({ hue, saturation, value }: ColorControl) => convertHsvToRgb(hue, saturation, value);

/** The state of a colour picker: control, fields and presets. `onGetColor` hears of the user's choices only. */
export function useColorPicker(
  props: ColorPickerProps,
  {
    onGetColor,
    hostRef,
  }: { onGetColor: (color: PickedColor) => void; hostRef?: Readonly<Ref<HTMLElement | null>> },
) {
  const colorPicker = shallowRef<ColorControl>();
  const hexInput = ref('');
  const rgbInput = ref<{ r: number | null; g: number | null; b: number | null }>({ r: 255, g: 255, b: 255 });
  const presetColors = computed(() => [...COLOR_PICKER_PRESETS, ...(props.customPresetColors ?? [])]);

  // --- Colour ------------------------------------------------------------------------------------------------
  const shownRgb = computed(() => (colorPicker.value ? rgbOf(colorPicker.value) : undefined));

  // Fields that say something else than the control; one that is only passed through reports nothing.
  const isHexEdited = computed(
    () => shownRgb.value && hexInput.value.toLowerCase() !== rgbToHex(shownRgb.value),
  );
  const isRgbEdited = computed(() => {
    const { r, g, b } = rgbInput.value;
    return shownRgb.value && (r !== shownRgb.value.r || g !== shownRgb.value.g || b !== shownRgb.value.b);
  });

  function showInFields() {
    if (!shownRgb.value) return;
    rgbInput.value = { ...shownRgb.value };
    hexInput.value = rgbToHex(shownRgb.value);
  }

  function moveColor(changes: Partial<ColorControl>) {
    if (!colorPicker.value) return;
    Object.assign(colorPicker.value, changes);
    showInFields();
  }

  function setColor(color: string | Rgb) {
    const control = colorPicker.value;
    if (!control || (typeof color === 'string' && !isHex(color))) return;
    const rgb = typeof color === 'string' ? hexToRgb(color) : color;
    const { hue, saturation, value } = convertRgbToHsv(rgb);
    if (rgbToHex(rgb) === rgbToHex(rgbOf(control))) showInFields();
    else
      moveColor({
        hue: saturation > 0 ? hue : control.hue,
        saturation: value > 0 ? saturation : control.saturation,
        value,
      });
  }
  const setHexString = (hex: string) => setColor(hex);
  const hexOf = (color: string | Rgb) => (typeof color === 'string' ? color.toLowerCase() : rgbToHex(color));
  // Only another colour: the same one, told again, would undo what is being typed or dragged.
  watch(
    () => props.color && hexOf(props.color),
    (hex) => hex && setColor(hex),
  );

  /** Tells the colour that the control shows; it also ends each of the user's gestures. */
  function reportColor() {
    if (!colorPicker.value) return;
    const rgb = rgbOf(colorPicker.value);
    onGetColor({ red: rgb.r, green: rgb.g, blue: rgb.b, rgb, hexString: rgbToHex(rgb) });
  }

  function setPresetColor(color: string) {
    setColor(color);
    reportColor();
  }

  function handleHexInput() {
    if (isHex(hexInput.value)) setPresetColor(hexInput.value);
  }

  function handleRgbInput() {
    const { r, g, b } = rgbInput.value;
    const rgb = { r: r ?? 0, g: g ?? 0, b: b ?? 0 };
    if (Object.values(rgb).some((part) => !(part >= 0 && part <= 255))) return;
    setColor(rgb);
    reportColor();
  }

  async function handleOpenEyeDropper() {
    const { EyeDropper } = window as { EyeDropper?: new () => EyeDropper };
    if (!EyeDropper) return;
    try {
      setPresetColor((await new EyeDropper().open()).sRGBHex);
    } catch {
      // The user took no colour.
    }
  }

  // --- Width -------------------------------------------------------------------------------------------------
  const minWidth = () => props.minWidth ?? 120;
  const width = () => props.width ?? 200;
  const hueSpace = () =>
    props.adaptiveWidth && props.pickerUi === 'boxHue' ? HUE_GAP + (props.hueSliderSize ?? 24) : 0;
  const fit = (room: number) => Math.max(minWidth(), Math.max(minWidth(), Math.floor(room)) - hueSpace());

  /** The control comes to be with its first width. */
  function showWithWidth(pixels: number) {
    if (colorPicker.value) {
      colorPicker.value.width = pixels;
      return;
    }
    colorPicker.value = reactive({ hue: 0, saturation: 0, value: 1, width: pixels });
    setColor(props.color || '#fff');
  }

  function followHost(room: number) {
    const isWideEnough = Math.floor(room) >= minWidth() + hueSpace();
    if (isWideEnough) showWithWidth(fit(room));
    return isWideEnough;
  }

  onMounted(async () => {
    if (props.adaptiveWidth) await nextTick();
    const host = props.adaptiveWidth ? hostRef?.value : undefined;
    if (!host) showWithWidth(Math.max(minWidth(), width()));
    else if (!followHost(host.clientWidth) && width() >= minWidth()) showWithWidth(width());
  });
  if (hostRef)
    useResizeObserver(hostRef, ([entry]) => {
      if (entry && props.adaptiveWidth) followHost(entry.contentRect.width);
    });
  watch(
    () => props.width,
    (pixels) => {
      if (pixels && colorPicker.value && !props.adaptiveWidth) showWithWidth(fit(pixels));
    },
  );
  onUnmounted(() => (colorPicker.value = undefined));

  return {
    colorPicker,
    hexInput,
    rgbInput,
    presetColors,
    isHexEdited,
    isRgbEdited,
    moveColor,
    setColor,
    setHexString,
    setPresetColor,
    reportColor,
    handleHexInput,
    handleRgbInput,
    handleOpenEyeDropper,
  };
}
