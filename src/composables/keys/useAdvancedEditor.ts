import { computed, ref, watch } from 'vue';
import type { LayoutKey, UserKey } from '@/records/deviceRecord';
import { mayLeave, useUnsavedWork } from '@/shell/unsavedWork';
import { holdDevice, type HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { typeOf, unbind, type AdvancedKeyType } from './advancedBindings';
import { applyChange, clearBindings, keysAt, rowsOf, writeLayer, type KeyPosition } from './keyBindings';

/** Every editor takes these; `isContinue` is false while keys are being picked, true while they are set up. */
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
interface EditorForm {
  /** How many keys one binding takes. */
  keyCount?: 1 | 2;
  /** Fills the form from the picked keys. */
  load: (keys: LayoutKey[]) => void;
  /** All that the user can set up in it; the picked keys aside. */
  state: () => unknown;
  /** What the keys are to do; nothing while the form is incomplete. */
  action: (keys: LayoutKey[]) => UserKey | undefined;
  /** Writes what the binding keeps outside the key layer. */
  writeTables?: (keys: LayoutKey[], device: HeldDevice) => Promise<boolean>;
}

/** Binds one behaviour: pick the keys, set it up, save or delete. It ends with `cancel`. */
export function useAdvancedEditor(props: EditorProps, emit: EditorEvents, form: EditorForm) {
  const { keyCount = 1 } = form;
  const device = holdDevice();
  const keys = computed(() => keysAt(rowsOf('normal', device), props.selectKeys));

  const { markSaved } = useUnsavedWork(() => [JSON.stringify(form.state())]);
  watch(
    () => props.isContinue,
    (isContinue) => {
      if (!isContinue) return;
      form.load(keys.value);
      markSaved();
    },
    { immediate: true },
  );

  const canSave = computed(() => keys.value.length === keyCount && form.action(keys.value) !== undefined);
  const isWriting = ref(false);

  /** After a failed write, which has already been told, the editor keeps what the user has set up. */
  async function endAfter(write: () => Promise<boolean>) {
    if (isWriting.value) return;
    isWriting.value = true;
    const isWritten = await write();
    isWriting.value = false;
    if (isWritten) emit('cancel');
  }

  async function bind(positions: readonly KeyPosition[]) {
    const bound = keysAt(rowsOf('normal', device), positions);
    const action = form.action(bound);
    if (!action) return false;
    // A binding of the same kind keeps its place in the other tables.
    await clearBindings(
      device,
      'normal',
      bound.filter(({ userKey }) => userKey?.page !== action.page),
    );
    if (form.writeTables && !(await form.writeTables(bound, device))) return false;
    for (const key of bound) key.userKey = plainCopy(action);
    return writeLayer(device, 'normal');
  }

  return {
    selectItem: props.selectItem,
    keyCount,
    isPicking: computed(() => !props.isContinue),
    keys,
    /** Whether there is a binding to delete, not only one to be made. */
    isBound: computed(() => typeOf(keys.value[0]?.userKey) !== undefined),
    isWriting,
    canSave,
    handleContinue: () => emit('update:isContinue', true),
    handleCancel: () => emit('cancel'),
    /** A key that closes whatever is open is pressed by mistake sooner than a button. */
    async handleEscape() {
      if (await mayLeave()) emit('cancel');
    },
    showTipsModal: () => emit('showTipsModal'),
    async handleSave() {
      const positions = props.selectKeys;
      if (form.action(keys.value)) await endAfter(() => applyChange(device, () => bind(positions), true));
    },
    handleDelete: () =>
      endAfter(() =>
        unbind(
          device,
          keys.value.map(({ value }) => value),
        ),
      ),
  };
}

export type AdvancedEditor = ReturnType<typeof useAdvancedEditor>;
