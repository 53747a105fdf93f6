import { type EitherResult, ok } from 'corvane-err-utils';
import type { DriveFileItem } from 'corvane-request-routes';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { type DriveAddress, toStorage } from './driveTypes.ts';

const pageSize = 200;
/** Each copy and upload looks first, although hardly any response gets lost. */
const maxRequests = 25;

function splitName(name: string) {
  const [, stem = name, ending = ''] = /^(.+)(\.[^.]*)$/.exec(name) ?? [];
  return { stem, ending };
}

/** The service numbers an item whose name is taken: "Plan (2).pdf". "Planning.pdf" is another one. */
export function isNamedAfter({ subject }: Pick<DriveFileItem, 'subject'>, name: string): boolean {
  const { stem, ending } = splitName(name);
  if (!subject.startsWith(stem) || !subject.slice(stem.length).endsWith(ending)) return false;
  return /^[\s\d()[\]_-]*$/.test(subject.slice(stem.length, subject.length - ending.length));
}

/**
 * Lists the items of a folder, at least those named after one of `names`. Lists have no time of creation
 * and can't be sorted by it, so only a look before and after tells what a request has added. Resolves to
 * undefined if that takes too many requests.
 */
export async function listNamesakes(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { folderId, ...drive }: DriveAddress & { folderId: string },
  names: readonly string[],
): Promise<EitherResult<DriveFileItem[] | undefined>> {
  const load = (condition: object, offset = 0) =>
    requestClient.request('DriveQueryFileList', {
      ...toStorage(drive),
      query: JSON.stringify(condition),
      offset: String(offset),
      length: String(pageSize),
    });
  const folder = { parentId: folderId, ...toStorage(drive) };
  const first = await load(folder);
  if (first.isErr()) return first;
  const { dataList: items = [], total = items.length, hasMore } = first.value;
  // The transfer station can't be searched, and its pages can't be loaded side by side.
  if (hasMore && total <= items.length) return ok(undefined);

  const offsets: number[] = [];
  for (let offset = pageSize; offset < total; offset += pageSize) offsets.push(offset);
  const stems = [...new Set(names.map((name) => splitName(name).stem))];
  if (stems.length < offsets.length && stems.length <= maxRequests) {
    const search = (stem: string) => load({ keywords: [stem], advancedSearch: true });
    const found: DriveFileItem[] = [];
    let isComplete = true;
    for (const result of await Promise.all(stems.map(search))) {
      if (result.isErr()) return result;
      const { dataList = [], total: count = 0 } = result.value;
      found.push(...dataList.filter(({ parentId }) => parentId === folderId));
      isComplete &&= count <= dataList.length;
    }
    if (isComplete) return ok(found);
  }
  if (offsets.length > maxRequests) return ok(undefined);
  for (const page of await Promise.all(offsets.map((offset) => load(folder, offset)))) {
    if (page.isErr()) return page;
    items.push(...(page.value.dataList ?? []));
  }
  return ok(items);
}
