import { computed, ref, watch } from 'vue';
import type { LayoutKey } from '@/config/deviceConfig';
import type { UserKey } from '@/config/protocols/records';
import { protocolState } from '@/composables/useProtocol';
import { plainCopy } from '@/utils/plainCopy';
import { unbind, type AdvancedKeyType } from './advancedBindings';
import { applyChange, clearBindings, keysOf, writeLayer, type KeyPosition } from './keyBindings';

/** Every editor takes these; `isContinue` is false while keys are being picked, true while the drawer is open. */
export interface EditorProps {
  selectItem: AdvancedKeyType;
  selectKeys: readonly KeyPosition[];
  isContinue: boolean;
}

export interface EditorEvents {
  (event: 'cancel'): void;
  (event: 'update:isContinue', isContinue: boolean): void;
  (event: 'showTipsModal'): void;
}

/** What an editor adds to the common way of picking keys, saving and deleting. */
export interface EditorForm {
  /** How many keys one binding takes. */
  keyCount?: 1 | 2;
  /** Fills the form from the picked keys, when the drawer opens. */
  load: (keys: LayoutKey[]) => void;
  /** What the keys are to do; nothing while the form is incomplete. */
  action: (keys: LayoutKey[]) => UserKey | undefined;
  /** Writes what the binding keeps outside the key layer. */
  writeTables?: (keys: LayoutKey[]) => Promise<boolean>;
}

/** Binds one behaviour: pick the keys, set it up in the drawer, save or delete. */
export function useAdvancedEditor(props: EditorProps, emit: EditorEvents, form: EditorForm) {
  const { keyCount = 1 } = form;
  const keys = computed(() =>
    props.selectKeys.flatMap(({ row, col }) => protocolState.keyList.value[row]?.[col] ?? []),
  );

  const isOpen = ref(false);
  watch(
    () => props.isContinue && keys.value.length > 0,
    (isReady) => {
      if (isReady) form.load(keys.value);
      isOpen.value = isReady;
    },
    { immediate: true },
  );

  const canSave = computed(() => keys.value.length === keyCount && form.action(keys.value) !== undefined);
  const isWriting = ref(false);

  /** After a failed write, which has already been told, the drawer keeps what the user has set up. */
  async function closeAfter(write: () => Promise<boolean>) {
    if (isWriting.value) return;
    isWriting.value = true;
    const isWritten = await write();
    isWriting.value = false;
    isOpen.value = !isWritten;
  }

  async function bind(action: UserKey) {
    // A binding of the same kind keeps its place in the other tables.
    await clearBindings(
      'normal',
      keys.value.filter(({ userKey }) => userKey?.page !== action.page),
    );
    if (form.writeTables && !(await form.writeTables(keys.value))) return false;
    for (const key of keys.value) key.userKey = plainCopy(action);
    return writeLayer('normal');
  }

  /** Keys that the keyboard didn't take do what they did before. */
  async function bindOrLeave(action: UserKey) {
    const before = keysOf('normal').map((key) => ({ key, userKey: key.userKey }));
    if (await bind(action)) return true;
    for (const { key, userKey } of before) {
      if (userKey) key.userKey = userKey;
      else delete key.userKey;
    }
    return false;
  }

  return {
    selectItem: props.selectItem,
    keyCount,
    isPicking: computed(() => !props.isContinue),
    keys,
    isOpen,
    isWriting,
    canSave,
    handleContinue: () => emit('update:isContinue', true),
    handleCancel: () => emit('cancel'),
    showTipsModal: () => emit('showTipsModal'),
    async handleSave() {
      const action = form.action(keys.value);
      if (action) await closeAfter(() => applyChange(() => bindOrLeave(action)));
    },
    handleDelete: () => closeAfter(() => unbind(keys.value.map(({ value }) => value))),
  };
}

export type AdvancedEditor = ReturnType<typeof useAdvancedEditor>;
