import { effectScope, getCurrentScope, onScopeDispose, type EffectScope, type ShallowRef } from 'vue';

/**
 * Opens an editor where its whole page sees it, so that anything on the page can be its canvas. What the editor
 * started ends when it closes, or with whoever opened it.
 */
export function useOpenEditor<Item, Editor>(
  opened: ShallowRef<Editor | undefined>,
  create: (item: Item) => Editor,
) {
  const owner = getCurrentScope()!;
  let scope: EffectScope | undefined;

  function closeEditor() {
    scope?.stop();
    opened.value = undefined;
  }

  function openEditor(item: Item) {
    closeEditor();
    scope = owner.run(() => effectScope())!;
    opened.value = scope.run(() => create(item));
  }

  onScopeDispose(closeEditor);
  return { openEditor, closeEditor };
}
