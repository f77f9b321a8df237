/*
 * Counts and logs keys and mouse buttons from the document's events, in two halves that
 * `useKeyTest` joins for the page. `activeTab` steers both: the keyboard half counts on either tab
 * but holds keys back from the browser only on its own, while the mouse half ignores whatever
 * happens outside its tab and zone. The listeners are bound during the call, so it belongs in a
 * component's setup, whose end removes them.
 */
import { useEventListener, useTimeoutFn } from '@vueuse/core';
import { computed, reactive, ref } from 'vue';
import { useRouter } from 'vue-router';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import type { TextKey } from '@/locales/textKey';
import { keyTestCodes, keyTestLayout, logLabelOf } from './keyTestLayout';

const LOG_LENGTH = 100;
/** Two presses of a button this close together are the mark of a worn switch. */
const DOUBLE_CLICK_MS = 80;
const RIPPLE_MS = 600;
/** The test takes every key, so Escape leads out of it when it is held this long. */
const LEAVE_MS = 1500;

type Action = 'press' | 'release';

interface LogEntry {
  time: string;
  key: string;
  action: Action;
}

export interface TestFigure {
  value: number;
  label: TextKey;
  sub?: TextKey;
}

/**
 * Local time to the millisecond, such as `09:05:03.007`, so that close presses can be told apart
 * in the log.
 */
const now = () => {
  const date = new Date();
  const part = (value: number, digits = 2) => String(value).padStart(digits, '0');
  const clock = [date.getHours(), date.getMinutes(), date.getSeconds()].map((value) => part(value)).join(':');
  return `${clock}.${part(date.getMilliseconds(), 3)}`;
};

function addTo<T>(log: T[], entry: T) {
  log.unshift(entry);
  // The newest entry is first, so the cut drops the oldest. `Math.min` keeps a short log from
  // being stretched with empty places.
  log.length = Math.min(log.length, LOG_LENGTH);
}

function useKeyboardTest(isActive: () => boolean, leave: () => void) {
  const tested = new Set(keyTestCodes);
  // The keys that are down: it tells a first keydown from its repeats, and a release that counts
  // from one that doesn't.
  const held = ref(new Set<string>());
  const keyCounts = ref<Record<string, number>>({});
  const keyLogs = ref<LogEntry[]>([]);
  const presses = ref(0);
  const releases = ref(0);

  const log = (code: string, action: Action) =>
    addTo(keyLogs.value, { time: now(), key: logLabelOf(code), action });

  // Without `immediate: false` the countdown would begin as soon as the page opens.
  const leaving = useTimeoutFn(leave, LEAVE_MS, { immediate: false });

  useEventListener(document, 'keydown', (event) => {
    if (!tested.has(event.code)) return;
    // Comes before the check for held keys, so that the repeats of a held Tab or Space don't act
    // on the page either.
    if (isActive()) event.preventDefault();
    // A held key repeats its keydown. Let through, the repeats would swell the counts and restart
    // the countdown of Escape each time, so that it would never run out.
    if (held.value.has(event.code)) return;
    held.value.add(event.code);
    keyCounts.value[event.code] = (keyCounts.value[event.code] ?? 0) + 1;
    presses.value += 1;
    log(event.code, 'press');
    if (event.code === 'Escape') leaving.start();
  });
  useEventListener(document, 'keyup', (event) => {
    if (!tested.has(event.code)) return;
    if (isActive()) event.preventDefault();
    if (event.code === 'Escape') leaving.stop();
    // `delete` gives false for a key that isn't held here, such as one pressed before the page
    // opened or let go by a blur.
    if (!held.value.delete(event.code)) return;
    releases.value += 1;
    log(event.code, 'release');
  });
  // The releases of keys held while the window loses the focus never arrive.
  useEventListener(window, 'blur', () => {
    // These keys aren't counted as released, so there can be fewer releases than presses.
    held.value.clear();
    leaving.stop();
  });

  // A key still down is forgotten with the rest, so its next keydown counts as a new press.
  function resetKeyboard() {
    presses.value = releases.value = 0;
    held.value.clear();
    keyCounts.value = {};
    keyLogs.value = [];
  }

  const keyColorClass = (code: string) => {
    // Asked first, since a held key already has a count and would otherwise show as used.
    if (held.value.has(code)) return 'pressed';
    return keyCounts.value[code] ? 'used' : 'unpressed';
  };

  return {
    keyList: keyTestLayout,
    LEAVE_MS,
    /** Escape is held, and will lead out of the test. */
    isLeaving: leaving.isPending,
    keyCounts,
    keyLogs,
    testedCount: computed(() => Object.keys(keyCounts.value).length),
    keyboardStatItems: computed((): TestFigure[] => [
      { value: presses.value, label: 'key_test_stat_press_count' },
      { value: releases.value, label: 'key_test_stat_release_count' },
      { value: presses.value + releases.value, label: 'key_test_stat_total_count' },
    ]),
    keyColorClass,
    resetKeyboard,
  };
}

/**
 * Makes a new object each time: `reactive` writes its counts into the one it was given, which
 * would then be no use for a reset.
 */
const noClicks = () => ({
  left: 0,
  right: 0,
  middle: 0,
  forward: 0,
  backward: 0,
  doubleClick: 0,
  scrollUp: 0,
  scrollDown: 0,
});

type MouseCounter = keyof ReturnType<typeof noClicks>;

/** By the browser's button number. */
const buttons: { counter: MouseCounter; name: TextKey }[] = [
  { counter: 'left', name: 'key_test_mouse_btn_left' },
  { counter: 'middle', name: 'key_test_mouse_btn_middle' },
  { counter: 'right', name: 'key_test_mouse_btn_right' },
  { counter: 'backward', name: 'medium_text15' },
  { counter: 'forward', name: 'medium_text14' },
];

/**
 * Browsers go back and forward in the history with these two, so a press under test could leave
 * the page.
 */
const isHistoryButton = ({ button }: MouseEvent) => button === 3 || button === 4;

function useMouseTest(isActive: () => boolean) {
  const mouseZone = ref<HTMLElement>();
  const mouseStats = reactive(noClicks());
  const mouseLogs = ref<(LogEntry & { actionText: string })[]>([]);
  const ripples = ref<{ id: number; x: number; y: number }[]>([]);
  // For each button, the time of its last press that counted as a click, not of its double
  // presses.
  const lastPresses = new Map<number, number>();

  const log = (key: string, action: Action, actionText: string) =>
    addTo(mouseLogs.value, { time: now(), key, action, actionText });
  const nameOf = (button: number) => {
    const known = buttons[button];
    return known ? t(known.name) : t('key_test_mouse_btn_unknown', { n: button });
  };

  function addRipple({ clientX, clientY }: MouseEvent) {
    const box = mouseZone.value!.getBoundingClientRect();
    // Relative to the zone and 10 pixels up and left of the pointer: a press at 150 in a zone that
    // starts at 100 gives 40. The random part keeps ripples of the same millisecond apart.
    const ripple = { id: Date.now() + Math.random(), x: clientX - box.left - 10, y: clientY - box.top - 10 };
    ripples.value.push(ripple);
    setTimeout(() => (ripples.value = ripples.value.filter(({ id }) => id !== ripple.id)), RIPPLE_MS);
  }

  /** Calls the handler for events of the test zone while the mouse test is shown. */
  function onZone<K extends 'mousedown' | 'mouseup' | 'auxclick' | 'wheel' | 'contextmenu'>(
    name: K,
    handler: (event: DocumentEventMap[K]) => void,
  ) {
    const listener = (event: DocumentEventMap[K]) => {
      if (isActive() && mouseZone.value?.contains(event.target as Node)) handler(event);
    };
    // Browsers may treat wheel listeners on the document as passive, where `preventDefault` has no
    // effect, hence `passive: false`. Capturing gets the event before a handler further in can
    // stop it.
    useEventListener(document, name, listener, { capture: true, passive: false });
  }

  onZone('mousedown', (event) => {
    if (isHistoryButton(event)) event.preventDefault();
    const time = Date.now();
    const last = lastPresses.get(event.button);
    // Measured from the last counted press, with 80 ms itself still a double one. Were double
    // presses to move the mark as well, a quick series would never count as clicks again: at 0, 60
    // and 120 ms the third is a click, being 120 ms after the first.
    if (last !== undefined && time - last <= DOUBLE_CLICK_MS) {
      mouseStats.doubleClick += 1;
    } else {
      lastPresses.set(event.button, time);
      // A button beyond the five known ones has no counter, but still gets its ripple and its line
      // in the log.
      const counter = buttons[event.button]?.counter;
      if (counter) mouseStats[counter] += 1;
    }
    addRipple(event);
    log(nameOf(event.button), 'press', joinTexts('↓', t('end_icon1')));
  });
  onZone('mouseup', (event) => {
    if (isHistoryButton(event)) event.preventDefault();
    log(nameOf(event.button), 'release', joinTexts('↑', t('end_icon2')));
  });
  // The click after the release of a side button is an event of its own, with its own default to
  // prevent.
  onZone('auxclick', (event) => {
    if (isHistoryButton(event)) event.preventDefault();
  });
  onZone('wheel', (event) => {
    event.preventDefault();
    // The larger movement decides, and a tie goes to the vertical one. A wheel that scrolls
    // sideways is thus counted too: 100 to the right with no vertical part is a step down.
    const delta = Math.abs(event.deltaY) >= Math.abs(event.deltaX) ? event.deltaY : event.deltaX;
    if (delta === 0) return;
    const direction = delta > 0 ? 'down' : 'up';
    mouseStats[delta > 0 ? 'scrollDown' : 'scrollUp'] += 1;
    log(t(`key_test_mouse_wheel_${direction}`), 'press', t(`key_test_mouse_wheel_action_${direction}`));
  });
  // The menu would otherwise open over the zone whenever the right button is tried.
  onZone('contextmenu', (event) => event.preventDefault());

  // The counters are overwritten in place, as the page holds this very object. Clearing
  // `lastPresses` keeps the first press after a reset from passing for a double one.
  function resetMouse() {
    Object.assign(mouseStats, noClicks());
    mouseLogs.value = [];
    lastPresses.clear();
  }

  const mouseStatItems = computed((): TestFigure[] => [
    { value: mouseStats.left, label: 'key_test_mouse_left' },
    { value: mouseStats.right, label: 'key_test_mouse_right' },
    { value: mouseStats.doubleClick, label: 'key_test_mouse_double', sub: 'key_test_mouse_double_sub' },
    { value: mouseStats.middle, label: 'key_test_mouse_middle' },
    { value: mouseStats.forward, label: 'key_test_mouse_forward' },
    { value: mouseStats.backward, label: 'key_test_mouse_backward' },
    { value: mouseStats.scrollUp, label: 'key_test_mouse_scroll_up_stat' },
    { value: mouseStats.scrollDown, label: 'key_test_mouse_scroll_down_stat' },
  ]);

  return { mouseZone, mouseStats, mouseStatItems, mouseLogs, ripples, resetMouse };
}

/** Checks keyboards and mice through the system's ordinary input events; no device has to be open. */
export function useKeyTest() {
  const router = useRouter();
  const activeTab = ref<'keyboard' | 'mouse'>('keyboard');
  const leave = () => void router.push({ name: 'home' });
  // Both halves are spread into one object, so their names have to differ: of two equal ones the
  // later would silently win.
  return {
    activeTab,
    leave,
    keyboardTipKeys: ([1, 2, 3, 4, 5] as const).map((tip) => `key_test_tip_${tip}` as const),
    mouseLogColumnKeys: ['tables_title6', 'macro_tables_1', 'macro_tables_2'] as const,
    ...useKeyboardTest(() => activeTab.value === 'keyboard', leave),
    ...useMouseTest(() => activeTab.value === 'mouse'),
  };
}
