import i18next from 'i18next';
import { expect, it } from 'vitest';
import { renderInKit } from '#web/components/testing/renderInKit.tsx';
import { getExpiryText } from '../attachments/foundAttachment.ts';
import { buildFilterGroupConfigForKey } from './filterGroups.ts';
import { useSearchOperationMonitor } from './useSearchOperationMonitor.ts';

it.each([
  [0, 'FAILURE'],
  [3, 'SUCCESS'],
])('reports an error with %i rows on screen as %s', async (itemCount, outcome) => {
  const reports: unknown[] = [];
  const reporter = { report: (report: unknown) => void reports.push(report) };
  const error = { code: 'BROKEN', reason: 'For the test' };
  function Search() {
    useSearchOperationMonitor({
      scopeKeyPrefix: 'test',
      requestIdentity: 'zebra',
      error,
      itemCount,
      reporter,
      isPending: false,
      isCurrentSnapshot: true,
      reload: () => undefined,
    });
    return null;
  }
  await renderInKit(<Search />);
  await expect.poll(() => reports.length).toBe(1);
  expect(JSON.stringify(reports)).toContain(outcome);
});

it.each([
  [{ neverExpires: true, expiresInSeconds: 90_000 }, ' · Never expires'],
  [{ expiresInSeconds: 90_000 }, ' · Days left: 2'],
  [{ expiresInSeconds: 0 }, ' · Expired'],
  [{}, ''],
])('describes the expiry %j', async (expiry, text) => {
  await renderInKit(<div />);
  expect(getExpiryText(expiry, i18next.t)).toBe(text);
});

it.each([
  [{ folderId: '1' }, true],
  [{ toEmailAddrList: ['ann@x.example'] }, false],
])('with the search %j, offers to clear the folder filter: %s', (search, isOffered) => {
  const found = { folder: [{ value: '1', count: 3 }] };
  const group = buildFilterGroupConfigForKey('FolderIds', 'By folder', found, search);
  expect(group.isChecked()).toBe(isOffered);
});
