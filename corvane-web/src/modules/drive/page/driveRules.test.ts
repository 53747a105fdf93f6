/*
 * Checks two rules of the drive module: which navigation type a tab state stands for, and which
 * query a download URL gets.
 */
import { expect, it } from 'vitest';
import { getNetDriveFileDownloadUrl } from '../operations/downloadUrl.ts';
import { getNavigationTypeByTabState, getShownNavigationType } from './navigationTypes.ts';

// A third value is given only where the shown type differs from the state's own. The first two
// rows also fix the precedence: the station wins over a group owner, and a group owner over a tag.
it.each([
  [{ driveType: 'FileTransferStation', activeGroupOwner: 'g@x' }, 'transfer-station'],
  [{ activeGroupOwner: 'g@x', tagId: '10' }, 'group'],
  [{ folderId: '/#user/fromshare/', tagId: '10' }, 'share-in'],
  [{ tagId: '10' }, 'share-out'],
  [{ folderId: '7', enteredFrom: 'share-in' }, 'personal', 'share-in'],
  [{ enteredFrom: 'nonsense' }, 'personal'],
])('reads the tab state %j as %s', (state, type, shownType = type) => {
  expect(getNavigationTypeByTabState(state)).toBe(type);
  expect(getShownNavigationType(state)).toBe(shownType);
});

// The prefix already has a query, so the rest must follow after "&", with the owner's "+" and "@"
// encoded.
it.each([
  [undefined, 'ri=%2Fcorvane%2FinternalLinks%2FrefreshToken&mt=3&owner=a%2Bb%40x&itemid=7'],
  ['p1', 'mt=3&id=p1&owner=a%2Bb%40x'],
])('builds the download URL for the package %s', (packid, query) => {
  const url = getNetDriveFileDownloadUrl({
    fileIdentity: { driveType: 'FileTransferStation', fileId: '7', owner: 'a+b@x', packid },
    downloadUrlPrefix: 'https://mail.example/down?v=2',
  });
  expect(url).toBe(`https://mail.example/down?v=2&${query}`);
});
