/*
 * Mounts useColorPicker in an empty component and drives it through its fields, its props and the
 * width of its host. A spy stands in for onGetColor, so the tests can tell a colour that is merely
 * shown from one that is reported.
 */
import { mount } from '@vue/test-utils';
import { expect, test, vi } from 'vitest';
import { defineComponent, h, nextTick } from 'vue';
import { useColorPicker, type ColorPickerProps } from './useColorPicker';

/**
 * Without hostWidth the picker gets no host at all. Unless the width is adaptive, the control
 * exists as soon as this returns, because mounting then waits for nothing.
 */
function open(given: ColorPickerProps = {}, hostWidth?: number) {
  const onGetColor = vi.fn();
  let picker!: ReturnType<typeof useColorPicker>;
  const host = document.createElement('div');
  // The host is not attached to the page, so its width has to be set by hand.
  Object.defineProperty(host, 'clientWidth', { value: hostWidth });
  const view = mount(
    defineComponent({
      props: ['color', 'width', 'minWidth', 'pickerUi', 'adaptiveWidth'],
      setup(props) {
        const hostRef = hostWidth === undefined ? undefined : { hostRef: { value: host } as never };
        picker = useColorPicker(props as ColorPickerProps, { onGetColor, ...hostRef });
        return () => h('div');
      },
    }),
    { props: given as never },
  );
  return {
    view,
    picker,
    onGetColor,
    reported: () => onGetColor.mock.calls.map(([{ hexString }]) => hexString),
  };
}

// Three digits are doubled, so #ABC becomes #aabbcc. Four digits or a missing # report nothing,
// and the typed text stays.
test.each([
  ['#ABC', ['#aabbcc'], '#aabbcc'],
  ['#00ff7f', ['#00ff7f'], '#00ff7f'],
  ['#abcd', [], '#abcd'],
  ['abc', [], 'abc'],
])('the hex field takes %s as %j', (text, expected, shown) => {
  const { picker, reported } = open();
  picker.hexInput.value = text;
  picker.handleHexInput();
  expect(reported()).toEqual(expected);
  expect(picker.hexInput.value).toBe(shown);
});

test('an emptied channel counts as 0, one out of range changes nothing', () => {
  const { picker, reported } = open({ color: '#102030' });
  picker.rgbInput.value.g = null;
  picker.handleRgbInput();
  // #102030 is 16, 32, 48; with green emptied it becomes 16, 0, 48.
  expect(reported()).toEqual(['#100030']);
  expect(picker.rgbInput.value).toEqual({ r: 16, g: 0, b: 48 });
  picker.rgbInput.value.r = 256;
  picker.handleRgbInput();
  // 256 is turned down before the control moves, so the count stays at the one earlier report.
  expect(reported()).toHaveLength(1);
});

test('a colour from outside is shown but not reported, and darkening keeps the hue', async () => {
  const { view, picker, onGetColor } = open({ color: '#0000ff' });
  await view.setProps({ color: { r: 0, g: 0, b: 0 } } as never);
  expect(picker.hexInput.value).toBe('#000000');
  expect(onGetColor).not.toHaveBeenCalled();
  // Black has no hue or saturation of its own, so the control kept those of blue; full value
  // brings blue back.
  picker.moveColor({ value: 1 });
  expect(picker.hexInput.value).toBe('#0000ff');
});

test('the same colour, told again, leaves what is being typed', async () => {
  const { view, picker } = open({ color: { r: 255, g: 0, b: 0 } });
  picker.hexInput.value = '#00';
  // A new object, but the same hex text: the picker watches the text, so the half-typed field
  // survives.
  await view.setProps({ color: { r: 255, g: 0, b: 0 } } as never);
  expect(picker.hexInput.value).toBe('#00');
  await view.setProps({ color: { r: 0, g: 0, b: 255 } } as never);
  expect(picker.hexInput.value).toBe('#0000ff');
});

// 90 is raised to the minimum of 120. A hue slider takes 24 and a gap of 24, so 300 leaves 252. A
// host of 150 is below the 168 needed, so the given width of 200 is used.
test.each([
  [{ width: 90 }, undefined, 120],
  [{ adaptiveWidth: true, pickerUi: 'boxHue' }, 300, 252],
  [{ adaptiveWidth: true, pickerUi: 'boxHue', width: 200 }, 150, 200],
] as const)('%j in a host of %s pixels gets a control of %d', async (props, hostWidth, expected) => {
  const { picker } = open(props, hostWidth);
  // An adaptive picker waits a tick after mounting before it measures its host, so the control
  // isn't there at once.
  await nextTick();
  await nextTick();
  expect(picker.colorPicker.value?.width).toBe(expected);
});
