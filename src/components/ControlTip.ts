/*
 * Wraps a single control in a tooltip that is shown while either of two flags is set, one for the
 * pointer and one for keyboard focus.
 */
import { NTooltip } from 'naive-ui';
import { cloneVNode, defineComponent, h, ref, type PropType, type SlotsType, type VNode } from 'vue';

/** Says what the control in its slot does, while that is pointed at or was reached with the keyboard. */
export default defineComponent({
  props: {
    text: { type: String, required: true },
    placement: { type: String as PropType<'top' | 'right'>, default: 'top' },
    disabled: Boolean,
  },
  slots: Object as SlotsType<{ default: () => VNode[] }>,
  setup(props, { slots }) {
    const isPointedAt = ref(false);
    const isFocused = ref(false);
    const focusListeners = {
      onFocus: (event: FocusEvent) => {
        // A mouse click also focuses a button, but does not usually match `:focus-visible`, so the
        // tip does not stay open after it.
        isFocused.value = (event.target as Element).matches(':focus-visible');
      },
      onBlur: () => {
        isFocused.value = false;
      },
    };
    return () =>
      h(
        NTooltip,
        {
          show: isPointedAt.value || isFocused.value,
          placement: props.placement,
          disabled: props.disabled,
          style: { maxWidth: '360px' },
          // Only the pointer's flag follows the tooltip, so moving the pointer away leaves a tip
          // open that focus is holding.
          onUpdateShow: (isShown: boolean) => {
            isPointedAt.value = isShown;
          },
        },
        { trigger: () => cloneVNode(slots.default()[0]!, focusListeners), default: () => props.text },
      );
  },
});
