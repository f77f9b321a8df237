import * as v from 'valibot';
import { isRecord } from '@/utils/isRecord';
import { anything, askApi, looseText, post } from './request';

const count = v.optional(
  v.pipe(
    v.unknown(),
    v.transform((value) => Number(value) || 0),
  ),
  0,
);
const id = v.union([v.number(), v.string()]);

const item = v.object({
  id,
  type: v.pipe(v.union([v.number(), v.string()]), v.transform(Number)),
  file_name: looseText,
  file_description: looseText,
  /** Addresses of the item's files; the first is the one that counts. */
  file_json: v.optional(v.fallback(v.array(v.string()), []), []),
  device_model: looseText,
  user: v.optional(
    v.fallback(v.nullable(v.object({ nickname: looseText, avatar: looseText, headimgurl: looseText })), null),
    null,
  ),
  created_at: looseText,
  likes: count,
  is_likes: v.pipe(
    count,
    v.transform((value) => value === 1),
  ),
  download_count: count,
  avatar: looseText,
  user_avatar: looseText,
  headimgurl: looseText,
});
const sharedItem = v.pipe(
  item,
  // The author's picture stands in one of many places.
  v.transform(({ user_avatar, headimgurl, ...rest }) => ({
    ...rest,
    avatar: rest.avatar || rest.user?.avatar || user_avatar || headimgurl || rest.user?.headimgurl || '',
  })),
);
/** Something that a user shared with the others. */
export type SharedItem = v.InferOutput<typeof sharedItem>;

/** One row that can't be read doesn't take the others with it. */
const readableRows = (rows: unknown[]): SharedItem[] =>
  rows.flatMap((row) => {
    const { success, output } = v.safeParse(sharedItem, row);
    return success ? [output] : [];
  });

interface FileListQuery {
  limit: number;
  page: number;
  /** The supplier's. */
  id?: number | undefined;
  device_id: number | string;
  device_model: string;
  type?: number | undefined;
}

/** More than anyone turns the pages of. */
const MAX_TOTAL = 100_000;

/**
 * Rows of an answer, no more than were asked for, and how many there are in all. An empty list comes in many forms; it
 * is the end, whatever the service counts.
 */
const pageOf = ({ limit, page }: FileListQuery, itemOf = (row: unknown) => row) =>
  v.pipe(
    v.unknown(),
    v.transform((data) => {
      const outer = isRecord(data) ? data : {};
      const list = isRecord(outer.list) ? outer.list : outer;
      const all: unknown[] = [list.data, outer.list, outer.data, data].find(Array.isArray) ?? [];
      const rows = all.slice(0, limit);
      const [total, shown] = [Number(list.total), (page - 1) * limit + rows.length];
      const isLikely = rows.length > 0 && Number.isInteger(total) && total >= shown && total <= MAX_TOTAL;
      return { items: readableRows(rows.map(itemOf)), total: isLikely ? total : shown };
    }),
  );

export const getFileList = (query: FileListQuery) =>
  askApi('/api/fileinfo/index', pageOf(query), { params: query });

/** A record of a download either is the item or holds it. */
function itemOfDownload(value: unknown): unknown {
  const download = isRecord(value) ? value : {};
  const item = isRecord(download.fileinfo) ? download.fileinfo : download;
  return {
    ...item,
    id: item.id ?? download.fileinfo_id ?? download.id,
    created_at: item.created_at ?? download.created_at ?? download.createtime ?? item.createtime,
    file_json: item.file_json ?? download.file_json,
  };
}

export const getDownloadRecords = (query: FileListQuery) =>
  askApi('/api/fileinfo/download_record', pageOf(query, itemOfDownload), { params: query });

type ItemRequest = { fileinfo_id: SharedItem['id'] };

/** Likes an item, or takes the like back. */
export const toggleFileLike = (request: ItemRequest) => askApi('/api/fileinfo/give', anything, post(request));

export const recordFileDownload = (request: ItemRequest) =>
  askApi('/api/fileinfo/download', anything, post(request));

export function uploadCommunityFile(file: File, signal: AbortSignal) {
  const body = new FormData();
  body.append('file', file);
  return askApi('/api/common/upload', v.object({ fullurl: v.string() }), { method: 'POST', body, signal });
}

interface SharedFile {
  file_name: string;
  file_description: string;
  file_json: string[];
  device_id: number | string;
  device_model: string;
  sensitive: 0;
  type: number;
}
export const addFileInfo = (file: SharedFile, signal: AbortSignal) =>
  askApi('/api/fileinfo/add', anything, post(file, signal));
