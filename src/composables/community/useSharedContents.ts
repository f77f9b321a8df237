import { tryOnScopeDispose } from '@vueuse/core';
import type { SharedItem } from '@/services/api/community';
import type { CommunityKind, SharingKeyboard } from './kind';
import { BrokenFileError, fetchSharedContent } from './sharedFile';

/** A shared item with its content, once that was fetched and found whole. */
export interface CommunityRow extends SharedItem {
  content?: unknown;
  /** Why there is none: it couldn't be had, or isn't what it should be, which no second try changes. */
  trouble?: 'missing' | 'broken' | undefined;
}

/** So many at once: a file that hangs holds up no other. */
const AT_ONCE = 4;

/** Fetches what shared items hold. */
export function useSharedContents(keyboard: SharingKeyboard) {
  let list = new AbortController();
  tryOnScopeDispose(() => list.abort());

  async function load(row: CommunityRow, kind: CommunityKind, signal?: AbortSignal) {
    row.trouble = undefined;
    try {
      const file = await fetchSharedContent(row.file_json[0] ?? '', kind.maxBytes(keyboard), signal);
      row.content = kind.read(file, keyboard);
      if (row.content === undefined) throw new BrokenFileError('This keyboard takes nothing of that form');
    } catch (error) {
      if (signal?.aborted) return;
      console.warn(`The shared item ${row.id} can't be shown`, error);
      row.trouble = error instanceof BrokenFileError ? 'broken' : 'missing';
    }
  }

  /** Loads the contents of new rows; with `isNewList`, those before them are given up. */
  async function loadAll(rows: CommunityRow[], kind: CommunityKind, isNewList: boolean) {
    if (isNewList) {
      list.abort();
      list = new AbortController();
    }
    const { signal } = list;
    const waiting = rows.values();
    const loadNext = async () => {
      for (const row of waiting) if (!signal.aborted) await load(row, kind, signal);
    };
    await Promise.all(Array.from({ length: AT_ONCE }, loadNext));
  }

  return { load, loadAll };
}
