import { computed, reactive, watch } from 'vue';
import { sensitivityLimits, type FastTriggerSettings } from './travelRecords';

export interface FastTriggerProps {
  settings: FastTriggerSettings;
  /** The switch type of the keys, which sets the bounds. */
  axisType?: number;
  disabled?: boolean;
  /** The keys have no sensitivities to set. */
  isFlagsOnly?: boolean;
  isShowRivuzadMode?: boolean;
}

type Sensitivity = 'sensitivityValue' | 'downSensitivityValue' | 'upSensitivityValue';

/** From here on down, small finger movements count as a release. */
export const RISKY_SENSITIVITY = 0.04;

const block = (field: Sensitivity, number: 1 | 2 | 3) => ({
  field,
  title: `sensitive_${number}` as const,
  text: `sensitive_text_${number}` as const,
});

/** Rapid-trigger controls: their own copy of the settings, which only the user's actions send on. */
export function useFastTrigger(
  props: FastTriggerProps,
  emit: (event: 'change', settings: FastTriggerSettings) => void,
) {
  const values = reactive({ ...props.settings });
  watch(
    () => ({ ...props.settings }),
    (settings) => Object.assign(values, settings),
  );
  const limits = computed(() => sensitivityLimits(props.axisType));

  const blocks = computed(() =>
    values.isOpenSeparateSensitivity
      ? [block('downSensitivityValue', 3), block('upSensitivityValue', 2)]
      : [block('sensitivityValue', 1)],
  );

  function change(changes: Partial<FastTriggerSettings>) {
    Object.assign(values, changes);
    emit('change', { ...values });
  }

  function reset(field: Sensitivity) {
    const { initial } = limits.value;
    change(
      field === 'sensitivityValue'
        ? { sensitivityValue: initial, downSensitivityValue: initial, upSensitivityValue: initial }
        : { [field]: initial },
    );
  }

  return { values, limits, blocks, change, reset };
}
