import { type EitherResult, ok } from 'corvane-err-utils';
import type { DriveFileItem } from 'corvane-request-routes';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { type DriveAddress, toStorage } from './driveTypes.ts';

// To tell after a lost response whether the service has added something to a folder, its items are
// compared with those that were there before: lists have no time of creation, and a copy keeps the
// name, the size and the time of its original.

const pageSize = 200;
/** Each copy and upload lists the folder first, although hardly any response gets lost. */
const longestComparedList = 1000;

/** Resolves to undefined for a folder that is too large to compare. */
export async function listFolder(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { folderId, ...drive }: DriveAddress & { folderId: string },
): Promise<EitherResult<DriveFileItem[] | undefined>> {
  const loadPage = (offset: number) =>
    requestClient.request('DriveQueryFileList', {
      ...toStorage(drive),
      query: JSON.stringify({ parentId: folderId, ...toStorage(drive) }),
      offset: String(offset),
      length: String(pageSize),
    });
  const first = await loadPage(0);
  if (first.isErr()) return first;
  const { dataList: items = [], total = items.length, hasMore } = first.value;
  // The transfer station's pages can't be loaded side by side.
  if (total > longestComparedList || (hasMore && total <= items.length)) return ok(undefined);
  const offsets: number[] = [];
  for (let offset = pageSize; offset < total; offset += pageSize) offsets.push(offset);
  for (const page of await Promise.all(offsets.map(loadPage))) {
    if (page.isErr()) return page;
    items.push(...(page.value.dataList ?? []));
  }
  return ok(items);
}

/** The service numbers an item whose name is taken: "Plan (2).pdf". "Planning.pdf" is another one. */
export function isNamedAfter({ subject }: Pick<DriveFileItem, 'subject'>, name: string): boolean {
  const [, stem = name, ending = ''] = /^(.+)(\.[^.]*)$/.exec(name) ?? [];
  if (!subject.startsWith(stem) || !subject.slice(stem.length).endsWith(ending)) return false;
  return /^[\s\d()[\]_-]*$/.test(subject.slice(stem.length, subject.length - ending.length));
}
