import { tryOnScopeDispose } from '@vueuse/core';
import { ref } from 'vue';

/** So many failures in a row are a loss; fewer cost a frame each. */
const LOSS_AFTER = 5;
/** Milliseconds between two attempts to reach a service that was lost. */
const RETRY_PERIOD = 1000;

/** Asks the companion service one thing at a time, frame after frame. */
export function useCompanionLink(onLost: () => void) {
  /** Whether something answers; open until the first answer or loss. */
  const isAnswering = ref<boolean>();
  /** Whether it ever did: what depends on it is known to work, and a loss may pass. */
  const hasAnswered = ref(false);
  let request: AbortController | undefined;
  let failures = 0;
  let askedAt = 0;

  function noteAnswer() {
    failures = 0;
    isAnswering.value = hasAnswered.value = true;
  }

  function lose() {
    isAnswering.value = false;
    onLost();
  }

  /** Gives up what is being waited for. The next questions go out at once, also to a lost service. */
  function rest() {
    request?.abort();
    request = undefined;
    failures = 0;
  }

  async function ask<T>(question: (signal: AbortSignal) => Promise<T>, onAnswer: (answer: T) => void) {
    const now = performance.now();
    if (request || (failures >= LOSS_AFTER && now - askedAt < RETRY_PERIOD)) return;
    askedAt = now;
    const current = (request = new AbortController());
    try {
      const answer = await question(current.signal);
      if (request !== current) return;
      request = undefined;
      noteAnswer();
      onAnswer(answer);
    } catch (error) {
      if (request !== current) return;
      request = undefined;
      if (++failures !== LOSS_AFTER) return;
      console.warn('The companion service answers no more', error);
      lose();
    }
  }

  tryOnScopeDispose(rest);
  return { isAnswering, hasAnswered, noteAnswer, lose, ask, rest };
}
