/*
 * Covers both halves of clearing the cache: the question with the steps and the restart that
 * follow it, and the deletion of mail in the account folders. The first test records calls in one
 * list, which shows their order as well as their absence. The second works on real files in a
 * temporary folder, with a mocked repository and account controller.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import type { HostWindow } from '../host/index.ts';
import type { LocalStores } from '../service/storage/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { clearCacheWithConfirm } from './clearCacheWithConfirm.ts';
import { clearLocalData } from './clearLocalData.ts';

// Each row gives the answer to the dialog, where 0 applies and 1 cancels, then whether the user
// lets unfinished work go, then the calls expected.
it.each([
  [
    'after all steps, whatever becomes of them',
    async () => 0,
    true,
    ['unfinished work?', 'slow', 'relaunch', 'exit'],
  ],
  ['not when the user cancels', async () => 1, true, []],
  ['not when the user keeps unfinished work', async () => 0, false, ['unfinished work?']],
  ['not when the question fails', () => Promise.reject(new Error('no dialogs')), true, []],
])('starts the application again %s', async (_name, showMessageBox, mayQuit, expected) => {
  const done: string[] = [];
  const app = {
    // Unlike the real `exit`, this one returns, so that the test can go on and look at the list.
    relaunch: () => done.push('relaunch'),
    exit: (() => done.push('exit')) as unknown as () => never,
  };
  await clearCacheWithConfirm({
    host: { app, dialogs: { showMessageBox } },
    parent: {} as HostWindow,
    t: createTranslation('en').t,
    confirmQuit: async () => {
      done.push('unfinished work?');
      return mayQuit;
    },
    cacheCleanup: [
      () => Promise.reject(new Error('broken')),
      () => new Promise((resolve) => setTimeout(() => resolve(done.push('slow')), 5)),
    ],
  });
  // The step that rejects adds nothing and stops nothing. `slow` stands before `relaunch` because
  // the restart waits even for a step that ends 5 ms later.
  expect(done).toEqual(expected);
});

it('deletes the mail of every account, also of one that has logged out', async () => {
  const userRootPath = await mkdtemp(join(tmpdir(), 'clear-cache-'));
  const accounts = [
    { email: 'ann@x.example', relativeDataPath: 'accounts/1' },
    { email: 'bo@x.example', relativeDataPath: '', retainedOnly: true },
  ].map((account) => ({ ...account, type: 'corvane' }));
  // The second account has an empty data path, so its mail is expected in a folder named after its
  // address.
  const directories = ['accounts/1', 'bo@x.example'].map((name) => join(userRootPath, name));
  for (const directory of directories) {
    await mkdir(directory, { recursive: true });
    for (const name of ['mail.db', 'user.db']) await writeFile(join(directory, name), 'x');
  }
  const accountRepository = { findByType: vi.fn(async () => ok(accounts)) };
  await clearLocalData({ userRootPath, accountRepository } as unknown as LocalStores, {
    clearLocalData: (emails, remove) =>
      Promise.all(emails.map(async (email) => ({ email, result: await remove(email) }))),
  });
  // `user.db` has to survive, as only the mail may go.
  for (const directory of directories) expect(await readdir(directory)).toEqual(['user.db']);
  await rm(userRootPath, { recursive: true });
});
