/*
 * Lists what is shared for the held keyboard, page by page and one kind at a time, and lets the
 * user like an item or take it over. Pages come from the service into `loadedRows`, `tableData`
 * sorts them for display, and the contents are then fetched into the rows themselves. `loadPage`
 * is the one way to a new list: tabs, paging and signing in or out lead to it, and a request
 * number decides which answer counts. Likes and downloads need a signed-in user and run once at a
 * time for an item.
 */
import { tryOnScopeDispose } from '@vueuse/core';
import { computed, reactive, ref, shallowReactive, shallowRef, watch } from 'vue';
import { useRouter } from 'vue-router';
import { askService, showLoginModal } from '@/composables/account/askService';
import { loadSupplier } from '@/composables/account/supplier';
import { t } from '@/i18n';
import {
  getDownloadRecords,
  getFileList,
  recordFileDownload,
  toggleFileLike,
  type SharedItem,
} from '@/services/api/community';
import { hasApi } from '@/services/api/request';
import { holdDevice } from '@/store/heldDevice';
import { isSignedIn, signOut, userInfo } from '@/store/session';
import { confirm } from '@/shell/confirm';
import { communityKinds } from './kinds';
import { sharedDeviceOf } from './useShare';
import { useSharedContents, type CommunityRow } from './useSharedContents';

/**
 * An `order` of false means that the column is no longer sorted.
 */
type CommunitySorter = { columnKey: string | number; order: 'ascend' | 'descend' | false };

const PAGE_SIZES = [20, 30, 40, 50];

/** What others shared for the current keyboard, or what of it the user took over before. */
export function useCommunity({ downloadsOnly = false } = {}) {
  // Taken once at setup: the configuration, the device's info and the list all belong to this
  // keyboard from then on.
  const device = holdDevice();
  const keyboardConfig = device.keyboardConfig!;
  const keyboard = { config: keyboardConfig, info: device.record.value.deviceInfo };
  const contents = useSharedContents(keyboard);
  const router = useRouter();

  const offered = keyboardConfig.communityConfig?.communityList ?? [];
  // The tabs follow the order of `communityKinds`, not that of the configuration. With none
  // offered there is no current kind, and the watcher below asks for no list.
  const communityTabs = communityKinds.filter(({ name }) => offered.includes(name));
  const currentTabName = ref(communityTabs[0]?.name);
  const currentKind = computed(() => communityTabs.find(({ name }) => name === currentTabName.value));

  // --- The list --------------------------------------------------------------------------------------------
  /** In the order in which the service lists them. */
  const loadedRows = shallowRef<CommunityRow[]>([]);
  const sorter = shallowRef<CommunitySorter>();
  // Sorts only the rows loaded so far, in a copy, so that the service's order is back once sorting
  // ends. Values that are no number count as 0.
  const tableData = computed(() => {
    const { columnKey, order } = sorter.value ?? {};
    if (!order) return loadedRows.value;
    const valueOf = (row: CommunityRow) => Number(row[columnKey as keyof CommunityRow]) || 0;
    const direction = order === 'ascend' ? 1 : -1;
    return loadedRows.value.toSorted((a, b) => direction * (valueOf(a) - valueOf(b)));
  });
  const handleSorterChange = (chosen: CommunitySorter) => (sorter.value = chosen);

  const paginationReactive = reactive({
    page: 1,
    pageSize: PAGE_SIZES[0]!,
    itemCount: 0,
    showSizePicker: true,
    pageSizes: PAGE_SIZES,
    prefix: ({ itemCount }: { itemCount?: number }) => `${t('total')} : ${itemCount ?? 0}`,
    // The new page number is only passed on here; `loadPage` stores it together with the rows, so
    // the two can't disagree.
    onUpdatePage: (page: number) => void loadPage({ page }),
    onUpdatePageSize: (pageSize: number) => void loadPage({ page: 1, pageSize }),
  });
  // With 20 rows a page and 45 in all, there is more after page 2, as 40 < 45, but not after page
  // 3.
  const total = computed(() => paginationReactive.itemCount);
  // Rows that can't be read count: the next page doesn't bring them either.
  const hasMore = computed(() => paginationReactive.page * paginationReactive.pageSize < total.value);

  // Stands for a list that is to be replaced; `loadingMore` stands for rows to be added, during
  // which the present ones stay in use.
  const loading = ref(false);
  const loadingMore = ref(false);
  /** The last list that was asked for can't be had. */
  const isFailed = ref(false);
  /** Raised by every request for a list: the answer to an older one is dropped. */
  let request = 0;

  /** Asks for a page; the list and its page number stay as they are unless it comes. */
  async function loadPage({
    page = paginationReactive.page,
    pageSize = paginationReactive.pageSize,
    isAppended = false,
  } = {}) {
    const number = ++request;
    // Held from before the wait, because the tab may change meanwhile and the rows must be read as
    // the kind that was asked for.
    const kind = currentKind.value;
    if (!isAppended) loading.value = true;
    const answer = await askService(async () => {
      const supplier = await loadSupplier();
      const { deviceProductId: device_id, deviceName: device_model } = sharedDeviceOf(keyboardConfig);
      const ask = downloadsOnly ? getDownloadRecords : getFileList;
      return ask({
        limit: pageSize,
        page,
        id: supplier?.id,
        device_id,
        device_model,
        type: kind?.type,
      });
    });
    // A newer request has taken over, and with it `loading`, so nothing may be touched here.
    if (number !== request) return;
    loading.value = false;
    isFailed.value = !answer?.data;
    if (!answer?.data) return;
    // What was shared meanwhile moves others to the next page, again.
    const before = isAppended ? loadedRows.value : [];
    // If one item was shared since page 1 was fetched, the last row of page 1 comes again as the
    // first of page 2, and is dropped by its id. Each row is made reactive on its own, so that a
    // like or a fetched content shows without a new list.
    const rows = answer.data.items
      .filter((item) => !before.some(({ id }) => id === item.id))
      .map((item) => shallowReactive<CommunityRow>(item));
    loadedRows.value = [...before, ...rows];
    Object.assign(paginationReactive, { page, pageSize, itemCount: answer.data.total });
    if (!isAppended) selectedIndex.value = 0;
    // Not awaited, so the list is there before its contents.
    if (kind) void contents.loadAll(rows, kind, !isAppended);
  }
  const reload = () => loadPage({ page: 1 });

  async function loadMore() {
    if (loading.value || loadingMore.value || !hasMore.value) return;
    loadingMore.value = true;
    // The page number moves on only with an answer, so after a failure the next call asks for the
    // same page again.
    await loadPage({ page: paginationReactive.page + 1, isAppended: true });
    loadingMore.value = false;
  }

  function handleClickTab(name: string) {
    const tab = communityTabs.find((kind) => kind.name === name);
    if (!tab || name === currentTabName.value) return;
    currentTabName.value = tab.name;
    // Emptied before the answer comes: `loadPage` leaves the old rows until then, and they would
    // be taken for the new kind. A count of 0 also makes `hasMore` false.
    loadedRows.value = [];
    paginationReactive.itemCount = 0;
    void reload();
  }

  // Without a service the watcher below asks for nothing, and the user's own downloads are asked
  // for only while signed in. It runs at once during setup, before `selectedIndex` exists, which
  // works because `loadPage` touches that only after its first wait.
  const isAvailable = hasApi();
  // Whose likes and downloads are shown depends on who is signed in.
  watch(
    isSignedIn,
    (isNow) => isAvailable && currentKind.value && (isNow || !downloadsOnly) && void reload(),
    { immediate: true },
  );
  // Makes every answer still on its way an old one, so that it changes nothing after the scope has
  // ended.
  tryOnScopeDispose(() => void (request += 1));

  // A position in the sorted table, not in `loadedRows`; an empty table gives no selected row.
  const selectedIndex = ref(0);
  const selectedRow = computed(() => tableData.value[selectedIndex.value]);
  const handleSelect = (index: number) => (selectedIndex.value = index);

  /** Tries again to show an item. */
  const handleRetry = (row: CommunityRow) =>
    void (currentKind.value && contents.load(row, currentKind.value));

  // --- Likes and downloads -----------------------------------------------------------------------------------
  function mayAct() {
    // Opens the login and gives false; the action is not taken up again afterwards, so the user
    // has to click once more.
    if (!isSignedIn.value) showLoginModal.value = true;
    return isSignedIn.value;
  }

  /** Items whose like or download is on its way. */
  const busyItems = shallowReactive(new Set<SharedItem['id']>());
  // Likes and downloads share `busyItems`, so a like on its way also holds back a download of the
  // same item, but not of others. The id is freed even when the work fails.
  async function onceAtATime({ id }: CommunityRow, work: () => Promise<void>) {
    if (busyItems.has(id) || !mayAct()) return;
    busyItems.add(id);
    try {
      await work();
    } finally {
      busyItems.delete(id);
    }
  }

  const handleLikes = (row: CommunityRow) =>
    onceAtATime(row, async () => {
      // The row changes only after the service has agreed, so a refusal leaves nothing to undo.
      if (!(await askService(() => toggleFileLike({ fileinfo_id: row.id })))) return;
      // The count never falls below 0, even if the service gave 0 likes for an item that the user
      // likes.
      row.likes = Math.max(0, row.likes + (row.is_likes ? -1 : 1));
      row.is_likes = !row.is_likes;
    });

  /** What an item holds, with its kind; the user is told when it can't be had. */
  async function contentOf(row: CommunityRow) {
    const kind = currentKind.value;
    // Content that is there already is used again; `load` is awaited for its effect on the row,
    // which is looked at afterwards.
    if (row.content === undefined && kind) await contents.load(row, kind);
    if (row.content !== undefined && kind) return { content: row.content, kind };
    $message.error(t(row.trouble === 'broken' ? 'community_broken' : 'error'));
    return undefined;
  }

  const handleDownload = (row: CommunityRow) =>
    onceAtATime(row, async () => {
      // The service counts a download only of what can be taken over.
      const shared = await contentOf(row);
      if (!shared) return;
      // The item is kept only when the service has recorded the download.
      if (!(await askService(() => recordFileDownload({ fileinfo_id: row.id })))) return;
      row.download_count += 1;
      try {
        // False means that the library has it already, which is a warning and no error; the
        // download has been counted by then.
        if (await shared.kind.keep(shared.content, row, keyboard)) $message.success(t('macro_success'));
        else $message.warning(t('yi-cun-zai'));
      } catch (error) {
        console.error("The shared item can't be kept", error);
        $message.error(t('error'));
      }
    });

  // --- The user ------------------------------------------------------------------------------------------------
  const hasAccountView = keyboardConfig.routesName.includes('userInfo');
  const dropdownOptions = computed(() =>
    isSignedIn.value
      ? [
          ...(hasAccountView ? [{ label: t('user_info'), key: 'user_info' }] : []),
          { label: t('exit_login'), key: 'exit_login' },
        ]
      : [],
  );

  async function handleMenuSelect(key: string) {
    if (key === 'user_info') void router.push({ name: 'userInfo' });
    // Leaving is asked about first, and a no ends here. Signing out changes `isSignedIn`, on which
    // the watcher above fetches the list anew.
    if (key !== 'exit_login' || !(await confirm(t('exit_login_tips')))) return;
    await signOut();
    $message.success(t('exit_login'));
  }

  // Does nothing for a user who is signed in already.
  const handleClickLogin = () => void mayAct();

  return {
    deviceId: device.deviceId,
    keyboard,
    isAvailable,
    keyboardConfig,
    communityTabs,
    currentTabName,
    handleClickTab,
    tableData,
    paginationReactive,
    total,
    hasMore,
    loadMore,
    loading,
    loadingMore,
    isFailed,
    reload,
    handleSorterChange,
    selectedIndex,
    selectedRow,
    handleSelect,
    handleRetry,
    contentOf,
    handleLikes,
    handleDownload,
    userInfo,
    dropdownOptions,
    handleMenuSelect,
    handleClickLogin,
    showLoginModal,
  };
}

export type Community = ReturnType<typeof useCommunity>;
