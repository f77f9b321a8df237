/*
 * Edits a macro's steps by splicing the array that the selected macro itself holds, so the
 * caller's macro changes at once and nothing is handed back. The selection is an index, not a
 * step, and each splice has to move that index along or it would point at another step. Hand-made
 * steps take one path: a captured key or a chosen mouse button becomes a press and a release,
 * `insertIndex` finds the place, and `placeSteps` splices them in and scrolls there.
 */
import { computed, nextTick, ref, watch, type Ref } from 'vue';
import { t } from '@/i18n';
import { KEY_ACTION, MOUSE_ACTION } from '@/protocol/macroMemory';
import type { MacroItem, MacroStep } from './deviceMacros';
import { keyOfEvent, warnUnknownKey } from './macroSteps';

/**
 * Goes into both the press and the release of an inserted pair.
 */
const INSERTED_DELAY = 10;

const insertOptions = [
  { value: 'above', text: 'macro_select1' },
  { value: 'below', text: 'macro_select2' },
] as const;

/**
 * Each value is a bit of its own, and `text` serves as the name of the step as well as the
 * catalogue key.
 */
const mouseButtonOptions = [
  { value: 1, text: 'mouse_text1' },
  { value: 4, text: 'mouse_text2' },
  { value: 2, text: 'mouse_text3' },
  { value: 16, text: 'mouse_text6' },
  { value: 8, text: 'mouse_text7' },
] as const;

/** Edits the steps of the selected macro in place. */
export function useMacroSteps(
  selectedMacro: Ref<MacroItem | undefined>,
  selectedActionIndex: Ref<number | undefined>,
) {
  const actionList = computed(() => selectedMacro.value?.actions ?? []);

  // Selecting the selected step again clears the selection.
  function selectAction(index: number) {
    selectedActionIndex.value = selectedActionIndex.value === index ? undefined : index;
  }

  // --- Deleting and moving -------------------------------------------------------------------------------------
  function clearActions() {
    // Warns without returning: the splice then removes nothing, and the selection is cleared all
    // the same.
    if (actionList.value.length === 0) $message.warning(t('mei-you-dong-zuo-ke-qing-kong'));
    actionList.value.splice(0);
    selectedActionIndex.value = undefined;
  }

  function deleteAction() {
    const index = selectedActionIndex.value;
    if (index === undefined) {
      $message.warning(t('qing-xian-xuan-ze-yao-shan-chu-de-dong-zuo'));
      return;
    }
    actionList.value.splice(index, 1);
    const { length } = actionList.value;
    // The step that followed takes the selection. After the last of five is deleted (index 4),
    // four remain and the selection falls to 3; an emptied list has none.
    selectedActionIndex.value = length > 0 ? Math.min(index, length - 1) : undefined;
  }

  function move(target: (index: number, last: number) => number) {
    const index = selectedActionIndex.value;
    if (index === undefined) {
      $message.warning(t('qing-xian-xuan-ze-yao-yi-dong-de-dong-zuo'));
      return;
    }
    const last = actionList.value.length - 1;
    // Clamped, so that moving the first step up or the last one down puts it back where it was.
    const to = Math.min(last, Math.max(0, target(index, last)));
    // The inner splice runs first, so `to` counts in the list without the moved step. Moving A
    // down in A B C gives B C, then B A C.
    actionList.value.splice(to, 0, ...actionList.value.splice(index, 1));
    selectedActionIndex.value = to;
    void showStep(to);
  }
  const moveUp = () => move((index) => index - 1);
  const moveDown = () => move((index) => index + 1);
  const moveToTop = () => move(() => 0);
  const moveToBottom = () => move((_, last) => last);

  // --- Inserting -------------------------------------------------------------------------------------------------
  const insertPosition = ref<'above' | 'below'>('above');
  // Without a selection new steps go to the end; with step 2 selected they go to 2 (above) or 3
  // (below).
  const insertIndex = () =>
    selectedActionIndex.value === undefined
      ? actionList.value.length
      : selectedActionIndex.value + (insertPosition.value === 'below' ? 1 : 0);

  const rows = new Map<number, HTMLElement>();
  // Vue calls a function ref with null when the row is unmounted, which drops the entry.
  function setActionItemRef(row: unknown, index: number) {
    if (row instanceof HTMLElement) rows.set(index, row);
    else rows.delete(index);
  }

  async function showStep(index: number) {
    // The row at this index is rendered only after the list change has reached the DOM.
    await nextTick();
    rows.get(index)?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  }

  /** The selected step stays the selected one. */
  function placeSteps(index: number, steps: MacroStep[]) {
    actionList.value.splice(index, 0, ...steps);
    const selected = selectedActionIndex.value;
    // Two steps placed at 2 push a selected step 2 on to 4; placed below it, at 3, they leave it
    // alone.
    if (selected !== undefined && selected >= index) selectedActionIndex.value = selected + steps.length;
    void showStep(index);
  }

  const recordType = ref<'keyboard' | 'mouse'>('keyboard');
  const inputText = ref('');
  const selectedMouseButton = ref(1);
  // Valid only while `inputText` is filled; both are set together from the same key press.
  let capturedUsage = 0;
  watch(recordType, () => {
    inputText.value = '';
    selectedMouseButton.value = 1;
  });

  function handleInputKeydown(event: KeyboardEvent) {
    // Once a key is chosen, Tab leads on to the next control.
    if (event.key === 'Tab' && inputText.value) return;
    // Keeps the browser from typing the character or acting on the key, since the field shows the
    // key's name instead.
    event.preventDefault();
    const key = keyOfEvent(event);
    if (!key) {
      warnUnknownKey();
      return;
    }
    inputText.value = key.name;
    capturedUsage = key.value;
  }

  /** Inserts a press and a release of the chosen key or mouse button. */
  function insertAction() {
    const isMouse = recordType.value === 'mouse';
    if (!selectedMacro.value || (!isMouse && !inputText.value)) return;
    const button = mouseButtonOptions.find(({ value }) => value === selectedMouseButton.value)!;
    const step: Omit<MacroStep, 'isPress'> = {
      name: isMouse ? button.text : inputText.value,
      text: isMouse ? button.text : '',
      value: isMouse ? button.value : capturedUsage,
      delay: INSERTED_DELAY,
      actionType: isMouse ? MOUSE_ACTION : KEY_ACTION,
    };
    // Two separate objects, so that a later edit of the press doesn't change the release.
    placeSteps(insertIndex(), [
      { ...step, isPress: true },
      { ...step, isPress: false },
    ]);
    // Cleared after placing, because `insertIndex` still needs the selection; the next pair goes
    // to the end unless a step is selected again.
    selectedActionIndex.value = undefined;
    inputText.value = '';
  }

  return {
    actionList,
    selectAction,
    setActionItemRef,
    clearActions,
    deleteAction,
    moveUp,
    moveDown,
    moveToTop,
    moveToBottom,
    insertPosition,
    insertOptions,
    insertIndex,
    placeSteps,
    recordType,
    inputText,
    handleInputKeydown,
    selectedMouseButton,
    mouseButtonOptions,
    insertAction,
  };
}

export type MacroSteps = ReturnType<typeof useMacroSteps>;
