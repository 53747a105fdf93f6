/*
 * Runs the offline mail and data directory pages in a browser, with handlers standing in for the
 * desktop bridge and returning serialized results. The offline tests check what is sent on saving
 * and what is shown after a failed load. The last test goes through a refused location, an
 * accepted one and a move whose call is rejected. Handlers can be exchanged during a test, so a
 * second attempt can end differently from the first.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { err, ok, serializeResult } from 'corvane-err-utils';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { OFFLINE_CACHE_SETTINGS_UNAVAILABLE } from '#common/bridge/offlineCacheSettings.ts';
import {
  button,
  checkbox,
  choose,
  dialog,
  gone,
  poll,
  renderSettings,
  save,
  shown,
  text,
  toggle,
} from '../testing/renderSettings.tsx';

const folderIds = [SystemFolderIds.inbox, SystemFolderIds.sentitems];
/**
 * Both folders are in folderIds, so the page opens with the cache switched on.
 */
const stored = {
  folders: folderIds.map((id) => ({ id, name: id })),
  settings: { folderIds, timeRange: 30, attachmentPolicy: { mode: 'none' } },
};

/**
 * Returns a handler, not a result, so it can be passed wherever the bridge expects a function.
 */
const failWith = (code: string) => () => serializeResult(err({ code, reason: 'Refused.' }));

it('remembers the offline folders while switched off, and saves changed ones with the range', async () => {
  const { backend } = await renderSettings('offline-cache', {
    bridge: {
      'offlineCacheSettings.load': () => serializeResult(ok(stored)),
      'offlineCacheSettings.replace': () => serializeResult(ok()),
    },
  });
  // The first argument of the latest replace call, or undefined before any call, which lets poll
  // wait for the save to arrive.
  const lastSaved = () => backend.callsOf('offlineCacheSettings.replace').at(-1)?.[0];
  await toggle('Keep mail for offline use').click();
  await button('Save').click();
  // Off is stored as an empty folder list.
  await poll(lastSaved).toHaveProperty('settings.folderIds', []);

  // Switching on again brings back both folders, so the click on Sent unticks it and leaves only
  // the inbox.
  await toggle('Keep mail for offline use').click();
  await checkbox('Sent').click();
  await choose('Mail from', 'Any time');
  await choose('Attachments to keep', 'Smaller than 5MB');
  await save();
  expect(lastSaved()).toHaveProperty('settings', {
    folderIds: [SystemFolderIds.inbox],
    timeRange: 'all',
    attachmentPolicy: { mode: 'limited', maxByteSizeExclusive: 5 * 1024 * 1024 },
  });
});

it('offers a retry after a failed load, and nothing for an account without the cache', async () => {
  const { backend } = await renderSettings('offline-cache', {
    bridge: { 'offlineCacheSettings.load': failWith('IO_FAILED') },
  });
  await shown(text("The offline settings couldn't be loaded"));
  // The retry now meets the code for an account without the cache.
  backend.handle('offlineCacheSettings.load', failWith(OFFLINE_CACHE_SETTINGS_UNAVAILABLE));
  await button('Retry').click();
  // Compares the region's whole text with the title, so a leftover message or Retry button would
  // fail the test.
  await poll(() => page.getByRole('region', { name: 'Offline mail' }).element().textContent).toBe(
    'Offline mail',
  );
  await gone(page.getByRole('status'));
});

it('explains a refused location and a failed move, and moves nothing unconfirmed', async () => {
  const { backend } = await renderSettings('data-directory', {
    bridge: {
      'dataDirectory.getInfo': () => serializeResult(ok({ rootPath: '/home/clara/data' })),
      'dataDirectory.selectTarget': failWith('USERDATA_MIGRATION_INSUFFICIENT_SPACE'),
      'dataDirectory.confirmMigration': () => Promise.reject(new Error('The bridge is gone.')),
    },
  });
  await button('Change location…').click();
  await shown(text(/enough free space/));

  // 1536 bytes are one and a half kilobytes, which the dialog shows as 2KB.
  const sizes = {
    fileCount: 12,
    totalBytes: 1536,
    availableBytes: 2 ** 30,
    estimatedDurationSeconds: 1,
  };
  backend.handle('dataDirectory.selectTarget', () =>
    serializeResult(ok({ candidateId: 'disk', targetPath: '/disk/CorvaneData', ...sizes })),
  );
  await button('Change location…').click();
  await shown(text('2KB in 12 files'));
  expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
  // Choosing a location must only open the dialog; the move waits for the button in it.
  expect(backend.callsOf('dataDirectory.confirmMigration')).toEqual([]);
  await button('Move and restart').click();
  // The rejected call arrives as a file system error with its own text. The failed move also drops
  // the candidate, which closes the dialog.
  await shown(text(/couldn't be read or written/));
  await gone(dialog());
});
