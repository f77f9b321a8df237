import { t } from '@/i18n';
import { confirm } from '@/shell/confirm';

/** Knows whether a drawing has changed since it was last saved, and asks before it is left that way. */
export function useUnsaved(drawing: () => unknown[]) {
  let saved = drawing();
  const isSaved = () => drawing().every((part, index) => part === saved[index]);

  return {
    markSaved: (state = drawing()) => void (saved = state),
    /** Tells whether to leave. */
    confirmLeaving: async () => isSaved() || confirm(t('leave_unsaved')),
  };
}
