import { expect, it, vi } from 'vitest';
import type { LoginPageParams, PageParams } from '#common/pageParams/index.ts';
import type { HostWindow } from '../host/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { createAddAccountWindow } from './addAccountWindow.ts';

const [clara, jonas, mei] = ['clara@x.example', 'jonas@x.example', 'mei@x.example'] as const;

function startWindows() {
  const pages: LoginPageParams[] = [];
  /** Who is known to the service's sign-in page. */
  const known = new Set<string>([clara, jonas, mei]);
  const focus = vi.fn();
  const isFinishing = vi.fn(() => false);
  const addAccountWindow = createAddAccountWindow({
    title: '',
    isFinishing,
    t: createTranslation('en').t,
    getPageParams: () => ({}) as PageParams,
    forgetSignIn: async (email) => void known.delete(email),
    async createWindow() {
      let onClosed = (): void => undefined;
      return {
        on: (name: string, listener: () => void) => {
          if (name === 'closed') onClosed = listener;
        },
        destroy: async () => onClosed(),
        center: vi.fn(),
        focus,
        async loadUrl(url: string) {
          pages.push(JSON.parse(new URL(url).searchParams.get('app-view-params') ?? ''));
        },
      } as unknown as HostWindow;
    },
  });
  return { addAccountWindow, pages, known, focus, isFinishing };
}

/** Opens the window, and returns what a sign-in makes of it. */
async function signIn(flow: 'addAccount' | 'reverify', requested?: string) {
  const { addAccountWindow, pages, known } = startWindows();
  await addAccountWindow.open(flow, requested);
  return async (email: string, wasRunning: boolean) => {
    await addAccountWindow.close(email, wasRunning);
    const opened = pages.slice(1);
    // The service would sign the same user in again, without a question.
    expect(known.has(email)).toBe(opened.length === 0);
    return opened;
  };
}

it.each([
  ['a new account', ['addAccount'], jonas, false, []],
  ['the requested account', ['addAccount', mei], mei, false, []],
  ['an account that runs already', ['addAccount'], clara, true, [{ notice: /^clara.* already/ }]],
  ['it in place of another', ['addAccount', mei], clara, true, [{ email: mei, notice: /^clara/ }]],
  ['another account than requested', ['addAccount', mei], jonas, false, [{ email: mei }]],
  ['an account again', ['reverify', clara], clara, true, []],
  [
    'another one in its place',
    ['reverify', clara],
    jonas,
    true,
    [{ email: clara, notice: /clara/ }],
  ],
] as const)(
  'after a sign-in with %s',
  async (_name, [flow, requested], email, wasRunning, expected) => {
    const close = await signIn(flow, requested);
    expect(await close(email, wasRunning)).toEqual(
      expected.map((params) => ({
        ...params,
        ...('notice' in params && { notice: expect.stringMatching(params.notice) }),
      })),
    );
  },
);

it('makes way for another sign-in, but not while one is finishing', async () => {
  const { addAccountWindow, pages, focus, isFinishing } = startWindows();
  await addAccountWindow.open('addAccount');
  await addAccountWindow.open('addAccount', mei);
  expect(pages).toHaveLength(2);
  isFinishing.mockReturnValue(true);
  await addAccountWindow.open('addAccount');
  await addAccountWindow.open('reverify', clara);
  expect(pages).toHaveLength(2);
  expect(focus).toHaveBeenCalledTimes(2);
  isFinishing.mockReturnValue(false);
  await addAccountWindow.close(mei, false);
  expect(pages.slice(2)).toMatchObject([{ email: clara, notice: expect.stringMatching(/clara/) }]);
  await addAccountWindow.close(clara, true);
  expect(pages).toHaveLength(3);
});

it('opens once for an account that is requested while it signs in', async () => {
  const { addAccountWindow, pages, isFinishing } = startWindows();
  await addAccountWindow.open('addAccount');
  isFinishing.mockReturnValue(true);
  await addAccountWindow.open('addAccount', jonas);
  await addAccountWindow.close(jonas, false);
  expect(pages).toHaveLength(1);
});
