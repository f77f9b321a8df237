import { tryOnScopeDispose } from '@vueuse/core';
import { computed, shallowReactive, shallowRef, type Ref } from 'vue';
import { t } from '@/i18n';
import { changesWritten } from '@/store/changeQueue';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { waitMs } from '@/utils/timing';
import { confirm } from './confirm';

const works = shallowReactive(new Set<Ref<boolean>>());
/** Whether an open page holds something that would be lost with it. */
export const hasUnsavedWork = computed(() => [...works].some(({ value }) => value));

/** Every way out of unsaved work asks here whether to go on. */
export async function mayLeave() {
  if (hasUnsavedWork.value) {
    // What is being saved already may be all there is, also where it waits for a change of profile.
    await profileSwitchBus.ended();
    await changesWritten();
    // Who saved it hears of its end a moment later.
    await waitMs(0);
  }
  return !hasUnsavedWork.value || confirm(t('leave_unsaved'));
}

/** Has the browser, or the desktop host for it, ask before the program's whole page goes. */
export const watchPageLeaving = () =>
  addEventListener('beforeunload', (event) => hasUnsavedWork.value && event.preventDefault());

/** Has the user asked before a page is left while it holds changes. */
export function askWhile(isChanged: Ref<boolean>) {
  works.add(isChanged);
  tryOnScopeDispose(() => works.delete(isChanged));
}

/** Work that is lost with its page unless it is saved; `stateOf` gives its parts, which are replaced, never changed. */
export function useUnsavedWork(stateOf: () => unknown[]) {
  const saved = shallowRef(stateOf());
  const isChanged = computed(() => stateOf().some((part, index) => part !== saved.value[index]));
  askWhile(isChanged);
  return { isChanged, markSaved: (state = stateOf()) => void (saved.value = state) };
}
