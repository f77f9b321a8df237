import type { MessageApi, MessageReactive } from 'naive-ui';
import { h } from 'vue';

type Show = MessageApi['info'];

/** The place of the toasts, whose new words screen readers tell when there is a pause. */
export function createToastPlace() {
  const place = document.createElement('div');
  place.ariaLive = 'polite';
  document.body.append(place);
  return place;
}

const shown = new Set<MessageReactive>();

/** Remembers which toasts are on show, and lets screen readers tell errors at once. */
export function watchToasts(toasts: MessageApi): MessageApi {
  const watched =
    (show: Show): Show =>
    (content, options) => {
      const toast = show(content, {
        ...options,
        onAfterLeave: () => {
          shown.delete(toast);
          options?.onAfterLeave?.();
        },
      });
      shown.add(toast);
      return toast;
    };
  return {
    ...toasts,
    info: watched(toasts.info),
    success: watched(toasts.success),
    warning: watched(toasts.warning),
    error: watched((content, options) =>
      toasts.error(
        typeof content === 'string' ? () => h('span', { role: 'alert' }, content) : content,
        options,
      ),
    ),
  };
}

const LAST_WORDS = 'lastWords';

/** Tells of a success that makes the page start anew, once it has. The answer takes that back. */
export function tellAfterReload(text: string) {
  sessionStorage.setItem(LAST_WORDS, text);
  return () => sessionStorage.removeItem(LAST_WORDS);
}

export function tellLastWords() {
  const text = sessionStorage.getItem(LAST_WORDS);
  sessionStorage.removeItem(LAST_WORDS);
  if (text) $message.success(text);
}

/** Takes the toasts of this moment away after a while; later ones stay their whole time. */
export function removeToastsSoon(delay: number) {
  const old = [...shown];
  setTimeout(() => old.forEach((toast) => toast.destroy()), delay);
}
