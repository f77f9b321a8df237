import { computed, onScopeDispose, ref, shallowRef } from 'vue';
import { useProtocol } from '@/composables/useProtocol';
import type { KeyRows, LayoutKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { currentDevice } from '@/store/deviceTable';
import { shownDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { advancedTypes, listBindings, typeOf, type AdvancedKeyType } from './advancedBindings';
import { isPair, keysOf, type KeyPosition } from './keyBindings';
import { TWO_STAGE } from './travelRecords';
import { useKeySelection } from './useKeySelection';

const FN_SLOT = 85;
const MAX_BIND_KEYS = 40;

/** Binds advanced behaviours to keys of the normal layer. */
export function useAdvancedKeys() {
  const { keyList } = useProtocol();
  const config = currentDevice.value?.keyboardConfig;

  const advancedList = advancedTypes.filter(({ name }) =>
    config?.advancedKeysConfig?.advancedKeysList.includes(name),
  );

  const currentSelectAdvanced = shallowRef<AdvancedKeyType>();
  const isContinue = ref(false);
  const isShowTipsModal = ref(false);

  const bindKeys = computed(listBindings);
  const isPicking = computed(() => currentSelectAdvanced.value !== undefined && !isContinue.value);
  const maxSelectCount = computed(() =>
    ['RS', 'SOCD'].includes(currentSelectAdvanced.value?.name ?? '') ? 2 : 1,
  );

  // --- The keyboard as this page shows it: a copy, so that its marks never reach the device's record ---------
  const pairedCodes = computed(
    () =>
      new Set(
        keysOf('normal').flatMap(({ userKey }) =>
          isPair(userKey) ? [userKey?.param2, userKey?.param3] : [],
        ),
      ),
  );

  /** Its switch acts at fixed points: nothing can be bound to its travel. */
  const hasOwnStages = ({ value }: LayoutKey) =>
    config?.triggerConfig?.disabledKeyIds?.includes(value) === true ||
    shownDevice.value.record.value.triggerData?.[value]?.axisType === TWO_STAGE;

  function isDisabled(key: LayoutKey): boolean {
    const type = currentSelectAdvanced.value?.name;
    const isTravelBound = type === 'DKS' || type === 'RS';
    if (key.disabled || (isTravelBound && hasOwnStages(key))) return true;
    if (!isPicking.value) return false;
    // The two keys of a pair are known by their usage.
    const lacksUsage = maxSelectCount.value === 2 && !key.keyCode;
    const isBound = typeOf(key.userKey) !== undefined || pairedCodes.value.has(key.keyCode);
    return key.value === FN_SLOT || key.disabledAdvanced === true || lacksUsage || isBound;
  }

  const dynamicKeyList = computed<KeyRows>(() =>
    keyList.value.map((row) =>
      row.map((key) => ({ ...key, icon: typeOf(key.userKey)?.icon, disabled: isDisabled(key) })),
    ),
  );

  const selection = useKeySelection(() => dynamicKeyList.value);

  // --- Choosing -----------------------------------------------------------------------------------------------
  function handleClickKey() {
    if (!currentSelectAdvanced.value) $message.warning(t('error4'));
  }

  function handleSelectAdvanced(type: AdvancedKeyType) {
    if (bindKeys.value.length >= MAX_BIND_KEYS) $message.warning(t('max-bind-keys-tips'));
    else currentSelectAdvanced.value = type;
  }

  function handleCancelAdvanced() {
    currentSelectAdvanced.value = undefined;
    isContinue.value = false;
    selection.clearSelection();
  }

  // An open editor shows a binding of the profile that goes.
  onScopeDispose(profileSwitchBus.on(({ type }) => type === 'start' && handleCancelAdvanced()));

  const positionOf = (isWanted: (key: LayoutKey) => boolean): KeyPosition[] =>
    keyList.value
      .flatMap((keys, row) => keys.flatMap((key, col) => (isWanted(key) ? { row, col } : [])))
      .slice(-1);

  /** Opens the editor of an existing binding. */
  function handleEditBindKey(key: LayoutKey) {
    const type = advancedList.find(({ name }) => name === key.userKey?.page);
    if (!type) return;
    const { param2, param3 } = key.userKey!;
    const pair = isPair(key.userKey) ? [...new Set([param2, param3])] : [];
    const positions = pair.flatMap((code) => positionOf(({ keyCode }) => keyCode === code));
    currentSelectAdvanced.value = type;
    isContinue.value = true;
    // Also keys that could not be picked any more, such as those whose switch has become another one.
    selection.selectedKeys.value =
      positions.length > 0 ? positions : positionOf(({ value }) => value === key.value);
  }

  return {
    advancedList,
    currentSelectAdvanced,
    isContinue,
    isPicking,
    selection,
    isShowTipsModal,
    maxSelectCount,
    maxBindKeys: MAX_BIND_KEYS,
    bindKeys,
    dynamicKeyList,
    handleClickKey,
    handleSelectAdvanced,
    handleCancelAdvanced,
    handleEditBindKey,
  };
}

export type AdvancedKeysView = ReturnType<typeof useAdvancedKeys>;
