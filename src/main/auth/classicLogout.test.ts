/*
 * Checks that leaving the home page clears what its pages have stored, and that a prompt which is
 * declined or fails marks the account instead of signing it out. Each test supplies just the parts
 * of the context that its path uses.
 */
import { expect, it, vi } from 'vitest';
import type { HostWindow } from '../host/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { createAccountMarks } from './accountMarks.ts';
import type { AuthContext } from './authContext.ts';
import { createClassicLogout } from './classicLogout.ts';

it('leaves nothing behind that the home page stores while it closes', async () => {
  // The entry exists beforehand and is added again when the login page opens, so cleaning only
  // before that step would leave it behind.
  const stored = new Set(['tabs']);
  const { leaveHomePage } = createClassicLogout({
    context: {} as AuthContext,
    host: {
      dialogs: { showMessageBox: vi.fn(), showOpenDialog: vi.fn(), showSaveDialog: vi.fn() },
    },
    getWindow: () => ({}) as HostWindow,
    hasUnsavedDrafts: () => false,
    getUnfinishedWork: () => '',
    pages: { openInitialLoginPage: async () => void stored.add('tabs') },
    appStatus: { resetHomepageLoad: vi.fn() },
    cleanSession: async () => stored.clear(),
  });
  await leaveHomePage();
  expect([...stored]).toEqual([]);
});

// The answer 1 is the index of the cancel button; the rejection stands for a desktop without a
// program for message boxes.
it.each([
  ['declines to sign in again', async () => 1],
  ['could not be asked', () => Promise.reject(new Error('spawn zenity ENOENT'))],
])('leaves it to the home page when a user %s', async (_name, showMessageBox) => {
  const marks = createAccountMarks();
  const announceAccountList = vi.fn();
  const { t } = createTranslation('en');
  const prompt = vi.fn(showMessageBox);
  const logout = createClassicLogout({
    context: { marks, announceAccountList, t } as unknown as AuthContext,
    host: { dialogs: { showMessageBox: prompt, showOpenDialog: vi.fn(), showSaveDialog: vi.fn() } },
    getWindow: () => ({}) as HostWindow,
    hasUnsavedDrafts: () => true,
    getUnfinishedWork: () => "“Plan” hasn't been sent yet.",
    pages: { openInitialLoginPage: vi.fn() },
    appStatus: { resetHomepageLoad: vi.fn() },
    cleanSession: vi.fn(),
  });
  const { signal } = new AbortController();
  const request = () => logout.requestClassicRelogin('ann@x.example', signal);
  // The first request leaves a mark, and the second returns on finding it. Hence one prompt and
  // one announcement below.
  for (const _again of [1, 2]) await request();
  // Enter, pressed while typing, must not discard the text.
  const message = expect.stringMatching(/unsaved changes.*\n\n“Plan” hasn't been sent yet/);
  expect(prompt.mock.calls).toEqual([[expect.objectContaining({ message, defaultId: 1 })]]);
  expect(announceAccountList).toHaveBeenCalledOnce();
  expect(marks.find('ann@x.example')).toMatchObject({ status: 'reauth_required' });
});
