/*
 * Drives `useKeyTest` in a mounted component with dispatched DOM events and a mocked router.
 * Unmounting after each test removes the listeners from the document, or earlier views would go on
 * handling later events. The fake timers move `Date.now` along with the timeouts, which makes
 * holds and gaps exact.
 */
import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { keyTestCodes } from './keyTestLayout';
import { useKeyTest } from './useKeyTest';

const push = vi.fn();
// Vitest lifts this above the imports; that works because `push` is read only when `useRouter` is
// called.
vi.mock('vue-router', () => ({ useRouter: () => ({ push }) }));

let view: ReturnType<typeof useKeyTest>;
let close: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  const page = mount({ setup: () => ((view = useKeyTest()), () => null) });
  close = () => page.unmount();
  // The component renders nothing, so the zone is supplied by hand. It has to be in the document,
  // where the listeners sit.
  view.mouseZone.value = document.body.appendChild(document.createElement('div'));
});

afterEach(() => {
  close();
  vi.useRealTimers();
});

const keyEvent = (type: 'keydown' | 'keyup', code: string) => {
  // Without `cancelable`, `defaultPrevented` would stay false whatever the listener did.
  const event = new KeyboardEvent(type, { code, bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  return event;
};

const press = (button: number, target: Element = view.mouseZone.value!) =>
  target.dispatchEvent(new MouseEvent('mousedown', { button, bubbles: true, cancelable: true }));

describe('the keyboard test', () => {
  it('offers 104 different keys', () => expect(new Set(keyTestCodes).size).toBe(104));

  it('counts a held key once, and its release', () => {
    keyEvent('keydown', 'KeyA');
    // Stands for the repeat of a held key: kept from the page, but not counted.
    expect(keyEvent('keydown', 'KeyA').defaultPrevented).toBe(true);
    expect(view.keyColorClass('KeyA')).toBe('pressed');
    keyEvent('keyup', 'KeyA');
    // The key is no longer held, so this second release isn't counted.
    keyEvent('keyup', 'KeyA');
    expect(view.keyColorClass('KeyA')).toBe('used');
    expect(view.keyboardStatItems.value.map(({ value }) => value)).toEqual([1, 1, 2]);
    expect(view.keyLogs.value.map(({ key, action }) => `${key} ${action}`)).toEqual(['A release', 'A press']);
  });

  it('leaves other keys to the system', () => {
    expect(keyEvent('keydown', 'F13').defaultPrevented).toBe(false);
    expect(view.testedCount.value).toBe(0);
  });

  it('is left by holding Escape, not by trying the key', () => {
    push.mockClear();
    keyEvent('keydown', 'Escape');
    vi.advanceTimersByTime(1000);
    // Let go after 1000 of the 1500 ms, which stops the countdown for good.
    keyEvent('keyup', 'Escape');
    vi.advanceTimersByTime(5000);
    expect(push).not.toHaveBeenCalled();
    keyEvent('keydown', 'Escape');
    vi.advanceTimersByTime(2000);
    expect(push).toHaveBeenCalledWith({ name: 'home' });
  });

  it('leaves the keys to the page while the mouse is tested', () => {
    view.activeTab.value = 'mouse';
    // The key keeps its effect on the page, yet is still counted.
    expect(keyEvent('keydown', 'Tab').defaultPrevented).toBe(false);
    expect(view.testedCount.value).toBe(1);
  });

  it('lets go of held keys when the window loses the focus', () => {
    keyEvent('keydown', 'Tab');
    window.dispatchEvent(new Event('blur'));
    expect(view.keyColorClass('Tab')).toBe('used');
    // The release lost with the focus isn't made up for: one press, none released.
    expect(view.keyboardStatItems.value.map(({ value }) => value)).toEqual([1, 0, 1]);
  });
});

describe('the mouse test', () => {
  it('tells worn switches by presses within 80 ms of the last counted one', () => {
    view.activeTab.value = 'mouse';
    // Presses at 0, 50, 70 and 100 ms. The second and third lie within 80 ms of the first; the
    // fourth is 100 ms after it and counts as a new one, since double presses don't move the mark.
    for (const wait of [0, 50, 20, 30]) {
      vi.advanceTimersByTime(wait);
      press(0);
    }
    expect(view.mouseStats).toMatchObject({ left: 2, doubleClick: 2 });
    expect(view.mouseLogs.value).toHaveLength(4);
  });

  it('counts only in its zone, and only while it is shown', () => {
    press(0);
    view.activeTab.value = 'mouse';
    press(0, document.body);
    expect(view.mouseStats.left).toBe(0);
  });
});
