import { until, useEventListener } from '@vueuse/core';
import { computed, ref } from 'vue';
import { chooseFile } from '@/shell/files';
import { useKeyMenu } from './keys/useKeyMenu';
import type { useProfiles } from './useProfiles';

const icons: Record<string, string> = {
  rename: 'i-carbon:edit',
  copy: 'i-carbon:copy',
  export: 'i-carbon:export',
  delete: 'i-carbon:trash-can',
};

/** What can be done with one profile of the list; its name is edited in place where there is room, else in a dialog. */
export function useProfileMenu(profiles: ReturnType<typeof useProfiles>, hasRoom: () => boolean) {
  const { menu, menuTarget, openMenu, closeMenu } = useKeyMenu<number>();
  const menuItems = computed(() =>
    profiles
      .getProfileOptions(menuTarget.value ?? 0)
      .map(({ key, label }) => ({ key, label, iconClass: icons[key]! })),
  );

  const edited = ref<{ index: number; name: string }>();

  function startRename(index: number) {
    if (!hasRoom()) return profiles.openRenameModal(index);
    edited.value = { index, name: profiles.profileList.value[index]?.profileName ?? '' };
  }

  /** The profile that the last click was the first on. */
  let clicked: number | undefined;
  useEventListener(document, 'click', ({ detail }) => void (detail < 2 && (clicked = undefined)), true);

  function handleClick(index: number) {
    clicked ??= index;
    void profiles.handleSwitchProfile(index);
  }

  // The first click of a double click switches to the profile, so that the second one lands on the cover over the list.
  useEventListener(document, 'dblclick', async () => {
    const index = clicked;
    if (index === undefined) return;
    await until(profiles.isProfileSwitching).toBe(false);
    startRename(index);
  });

  const cancelRename = () => void (edited.value = undefined);

  function endRename() {
    const rename = edited.value;
    cancelRename();
    if (rename) void profiles.handleRenameProfile(rename.index, rename.name.trim());
  }

  function handleRenameKey({ key }: KeyboardEvent) {
    if (key === 'Enter') endRename();
    if (key === 'Escape') cancelRename();
  }

  function handleMenu(item: string) {
    const index = menuTarget.value ?? 0;
    closeMenu();
    if (item === 'rename') startRename(index);
    if (item === 'copy') void profiles.handleCopyProfile(index);
    if (item === 'delete') void profiles.handleDeleteProfile(index);
    if (item === 'export') void profiles.handleExportProfile(index);
  }

  function chooseImport() {
    if (profiles.isImportLimitReached.value) profiles.showLimitModal.value = true;
    else chooseFile('.json', (file) => file && profiles.handleImportFile(file));
  }

  return {
    menu,
    menuItems,
    openMenu,
    closeMenu,
    handleMenu,
    handleClick,
    edited,
    endRename,
    handleRenameKey,
    chooseImport,
  };
}
