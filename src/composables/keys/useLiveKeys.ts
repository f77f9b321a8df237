/*
 * Tracks pressed keys through window events. A keydown puts a key in front of the list, and a
 * keyup starts a timer that takes it out. Both share the map of running timers, so pressing a key
 * again cancels its removal.
 */
import { useEventListener } from '@vueuse/core';
import { onUnmounted, ref } from 'vue';

const LINGER = 2000;

/** The keys that the computer receives right now, newest first; each lingers a moment after its release. */
export function useLiveKeys() {
  const testKeys = ref<{ keyCode: string; key: string }[]>([]);
  const leaving = new Map<string, ReturnType<typeof setTimeout>>();

  function stopLeaving(code: string) {
    clearTimeout(leaving.get(code));
    leaving.delete(code);
  }

  function empty() {
    for (const code of leaving.keys()) stopLeaving(code);
    testKeys.value = [];
  }

  useEventListener(window, 'keydown', ({ code, key }) => {
    stopLeaving(code);
    // A held key repeats its keydown; it is in front already.
    if (testKeys.value[0]?.keyCode === code) return;
    testKeys.value.unshift({ keyCode: code, key: key.trim() ? key : code });
  });

  useEventListener(window, 'keyup', ({ code }) => {
    stopLeaving(code);
    const remove = () => {
      leaving.delete(code);
      testKeys.value = testKeys.value.filter(({ keyCode }) => keyCode !== code);
    };
    leaving.set(code, setTimeout(remove, LINGER));
  });

  // A hidden page can miss a keyup, and that key would stay listed.
  useEventListener(document, 'visibilitychange', () => document.hidden && empty());
  onUnmounted(empty);

  return testKeys;
}
