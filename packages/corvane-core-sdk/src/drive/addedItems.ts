import type { EitherResult } from 'corvane-err-utils';
import type { DriveFileItem } from 'corvane-request-routes';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { type DriveAddress, toStorage } from './driveTypes.ts';

// To tell after a lost response whether the service has added something to a folder, its items are
// compared with those that were there before.

const longestComparedList = 200;

/** Resolves to undefined for a folder that is too large to compare. */
export async function listFolder(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { folderId, ...drive }: DriveAddress & { folderId: string },
): Promise<EitherResult<DriveFileItem[] | undefined>> {
  const response = await requestClient.request('DriveQueryFileList', {
    ...toStorage(drive),
    query: JSON.stringify({ parentId: folderId, ...toStorage(drive) }),
    offset: '0',
    length: String(longestComparedList),
  });
  return response.applyOnOk(({ dataList = [], total = 0 }) =>
    total > dataList.length ? undefined : dataList,
  );
}

/** The service numbers an item whose name is taken: "Plan (2).pdf". "Planning.pdf" is another one. */
export function isNamedAfter({ subject }: Pick<DriveFileItem, 'subject'>, name: string): boolean {
  const [, stem = name, ending = ''] = /^(.+)(\.[^.]*)$/.exec(name) ?? [];
  if (!subject.startsWith(stem) || !subject.slice(stem.length).endsWith(ending)) return false;
  return /^[\s\d()[\]_-]*$/.test(subject.slice(stem.length, subject.length - ending.length));
}
