import { t } from '@/i18n';
import { requireSha256 } from '@/utils/trustedDownload';

/** Offers the blob to the user as a download under that name. */
export function saveBlobAsFile(blob: Blob, fileName: string) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(blob);
  link.download = fileName;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(link.href), 10_000);
}

/** Lets the user choose files; whoever would rather not is left alone. */
export function chooseFiles(accept: string, take: (files: File[]) => unknown, multiple = true) {
  const chooser = Object.assign(document.createElement('input'), {
    type: 'file',
    accept,
    multiple,
    hidden: true,
  });
  chooser.addEventListener('change', () => {
    chooser.remove();
    take([...(chooser.files ?? [])]);
  });
  chooser.addEventListener('cancel', () => chooser.remove());
  document.body.append(chooser);
  chooser.click();
}

/** As `chooseFiles`, for one. */
export const chooseFile = (accept: string, take: (file: File | undefined) => unknown) =>
  chooseFiles(accept, ([file]) => take(file), false);

/** Far more than anything that the program exports needs. */
const LARGEST_JSON = 2 * 2 ** 20;

/** The text of a JSON file from outside; throws where it is too large to be one of this program's. */
export async function textOfJson(file: Blob) {
  if (file.size > LARGEST_JSON) throw new Error('The file is too large');
  return file.text();
}

/** Lets the user choose a JSON file and takes what `read` finds in it; `read` throws to refuse the file. */
export function importJsonFile<T>(read: (content: unknown) => T, take: (content: T) => unknown) {
  chooseFile('.json', async (file) => {
    if (!file) return void $message.warning('Choose the JSON file to import');
    try {
      await take(read(JSON.parse(await textOfJson(file))));
    } catch (error) {
      console.error(`"${file.name}" can't be imported`, error);
      $message.error(t('profile_import_failed'));
    }
  });
}

/** Saves data as a JSON file. Failures are shown and passed on. */
export function exportJsonFile(data: unknown, name: string, successText?: string) {
  try {
    const text = JSON.stringify(data, null, 2);
    saveBlobAsFile(
      new Blob([text], { type: 'application/json' }),
      `${name.replace(/[<>:"/\\|?*]/g, '_')}.json`,
    );
  } catch (error) {
    console.error(`"${name}" can't be exported`, error);
    $message.error(t('error'));
    throw error;
  }
  if (successText) $message.success(successText);
}

/** The last part of an address's path, without query and fragment. */
export function getFileNameFromUrl(address: string) {
  const last = address.split(/[?#]/)[0]?.split('/').findLast(Boolean) ?? '';
  try {
    return decodeURIComponent(last) || 'file';
  } catch {
    return 'file';
  }
}

/**
 * Fetches an address and saves the answer as a file. Where that fails, the system browser gets the address,
 * unless the file has to match a digest (SHA-256, hexadecimal), which only this page can check.
 */
export async function downloadFile(address: string, fileName?: string, sha256?: string) {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`HTTP status ${response.status}`);
    const blob = await response.blob();
    if (sha256) await requireSha256(await blob.arrayBuffer(), sha256);
    saveBlobAsFile(blob, fileName || getFileNameFromUrl(address));
  } catch (error) {
    console.error(`"${address}" can't be downloaded`, error);
    if (!sha256 && /^https?:\/\//i.test(address)) window.open(address, '_blank', 'noopener');
    else $message.error('download file failed');
  }
}

/** The pixel size of a picture; one without a size is none. */
export async function getImageSize(image: Blob) {
  const picture = new Image();
  const address = URL.createObjectURL(image);
  try {
    // Its size is known once it is loaded; decoding a huge one would fill the memory.
    await new Promise((resolve, reject) => {
      picture.addEventListener('load', resolve);
      picture.addEventListener('error', () => reject(new Error('图片加载失败')));
      picture.src = address;
    });
    const { naturalWidth: width, naturalHeight: height } = picture;
    if (!width || !height) throw new Error('图片加载失败');
    return { width, height };
  } finally {
    URL.revokeObjectURL(address);
  }
}
