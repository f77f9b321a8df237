import type { MessageApi, MessageReactive } from 'naive-ui';

type Show = MessageApi['info'];

/** A place in the page whose words screen readers tell as they change. */
function createVoice(urgency: 'polite' | 'assertive') {
  const voice = document.createElement('div');
  voice.className = 'unseen';
  voice.setAttribute('aria-live', urgency);
  document.body.append(voice);
  return (text: string) => {
    // The same words once more are a change, too.
    voice.textContent = '';
    requestAnimationFrame(() => (voice.textContent = text));
  };
}

const shown = new Set<MessageReactive>();

/** Tells toasts to screen readers, errors at once, and knows which are on show. */
export function announceToasts(toasts: MessageApi): MessageApi {
  const [say, interrupt] = [createVoice('polite'), createVoice('assertive')];
  const announced =
    (show: Show, tell: (text: string) => void): Show =>
    (content, options) => {
      const toast = show(content, {
        ...options,
        onAfterLeave: () => {
          shown.delete(toast);
          options?.onAfterLeave?.();
        },
      });
      shown.add(toast);
      if (typeof content === 'string') tell(content);
      return toast;
    };
  return {
    ...toasts,
    info: announced(toasts.info, say),
    success: announced(toasts.success, say),
    warning: announced(toasts.warning, say),
    error: announced(toasts.error, interrupt),
  };
}

/** Takes the toasts of this moment away after a while; later ones stay their whole time. */
export function removeToastsSoon(delay: number) {
  const old = [...shown];
  setTimeout(() => old.forEach((toast) => toast.destroy()), delay);
}
