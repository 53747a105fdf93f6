/*
 * Checks the window code, the quit guard and the capture protection against plain objects that
 * have just the members a case reaches, cast to the host's types. Listeners passed to `on` are
 * either called at once or kept, so that a test can fire the event at the moment it needs.
 * Promises from `Promise.withResolvers` hold a page load, a start or a piece of work open in the
 * same way. Where the tested code reacts only after further awaits, `vi.waitFor` polls for the
 * result.
 */
import { err, ok } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { DesktopHost, HostSession, HostWindow } from '../host/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { createAccountCaptureProtection } from './accountCaptureProtection.ts';
import { createQuitGuard } from './createQuitGuard.ts';
import { createSingleWindow } from './createSingleWindow.ts';
import { MainWindow } from './mainWindow.ts';
import { openMainWindow } from './openMainWindow.ts';
import { createPrintMail } from './printMail.ts';
import { recoverFromCrashes } from './recoverFromCrashes.ts';

/**
 * By default both answers together ask for protection, so a case changes just the one it is about.
 * `onRequest` runs before each answer, which lets a test change something while a request is under
 * way.
 */
function clientOf({ grayValue = 'true', decision = 'DENY' } = {}, onRequest = () => undefined) {
  const request = vi.fn(async (key: string) => {
    onRequest();
    const grayKey = 'gray_enable_conditional_access_screen_capture';
    if (key === 'GrayConfig') return ok({ grayItems: [{ grayKey, grayValue }] });
    return ok({ entries: [{ key: 'DENY_SCREENSHOT_OR_SCREEN_RECORDING', decision }] });
  });
  return { request } as unknown as RequestClient;
}

it('allows no screen captures while one account runs that forbids them', async () => {
  const setProtected = vi.fn();
  const protectAccount = createAccountCaptureProtection(setProtected);
  const [first, second, ended] = [1, 2, 3].map(() => new AbortController()) as [
    AbortController,
    AbortController,
    AbortController,
  ];
  const failure = err({ code: 'X', reason: 'x' });
  const failing = { request: async () => failure } as unknown as RequestClient;

  // `toBe` wants the very same error object back. The failure must leave nothing behind for this
  // signal, as `first` is used again below.
  expect(await protectAccount(first.signal, failing)).toBe(failure);
  await protectAccount(first.signal, clientOf({ grayValue: 'false' }));
  await protectAccount(first.signal, clientOf({ decision: 'ALLOW' }));
  // The account ends during the request. Its signal has then already fired and would not fire
  // again, so protection switched on afterwards would have nothing to lift it.
  const endsMeanwhile = clientOf({}, () => void ended.abort());
  await protectAccount(ended.signal, endsMeanwhile);
  expect(setProtected).not.toHaveBeenCalled();

  await protectAccount(first.signal, clientOf());
  await protectAccount(second.signal, clientOf());
  first.abort();
  // Two accounts forbid captures, yet there is one call: the second account adds none, and the end
  // of the first changes nothing while the second still runs.
  expect(setProtected.mock.calls).toEqual([[true]]);
  second.abort();
  expect(setProtected.mock.calls).toEqual([[true], [false]]);
});

/** The page of a test's print window has rendered as soon as somebody listens. */
const onceReady = (name: string, listener: () => void) => {
  // Calls the listener inside `on` itself, so the window is shown before its page is loaded. Other
  // events, `closed` among them, never fire here.
  if (name === 'readyToShow') listener();
};

it('closes the print windows of an account alone, and protects open and later ones', async () => {
  const windows: Record<'setContentProtection' | 'destroy', ReturnType<typeof vi.fn>>[] = [];
  const printMail = createPrintMail({
    t: createTranslation('en').t,
    async createWindow() {
      // The returned window shares these two mocks through the spread, so calls on it are counted
      // in `windows`, in order of creation.
      const window = { setContentProtection: vi.fn(), destroy: vi.fn() };
      windows.push(window);
      return {
        ...window,
        on: onceReady,
        show: () => Promise.resolve(),
        loadUrl: vi.fn(),
      } as unknown as HostWindow;
    },
  });
  await printMail.open({ accountId: 'ann@x.example' });
  await printMail.open({ accountId: 'bo@x.example' });
  printMail.setCaptureProtection(true);
  await printMail.open({ accountId: 'ann@x.example' });
  printMail.setCaptureProtection(false);
  await printMail.open({ accountId: 'ann@x.example' });
  // Neither call is awaited yet: both stand at createWindow when closeForAccount runs. Ann's late
  // window has no owner entry by then, so it is not among those closed directly. It finds her
  // count of closings changed from undefined to 1 and destroys itself, while Bo's count is still
  // undefined and his window opens.
  const lateWindows = ['ann@x.example', 'bo@x.example'].map((accountId) =>
    printMail.open({ accountId }),
  );
  await printMail.closeForAccount('ann@x.example');
  await Promise.all(lateWindows);
  const calls = (name: 'setContentProtection' | 'destroy') =>
    windows.map((window) => window[name].mock.calls.length);
  // The order is Ann, Bo, Ann, Ann, late Ann, late Bo. The first two are protected while open and
  // the third on opening; switching protection off makes no call on open windows.
  expect(calls('setContentProtection')).toEqual([1, 1, 1, 0, 0, 0]);
  expect(calls('destroy')).toEqual([1, 0, 1, 1, 1, 0]);
});

// The last two columns are whether `open` returns an error, and how often it destroys the window.
// Without a window there is nothing to destroy, and one that the user has closed counts as
// success.
it.each([
  ['there is no window', { failing: 'createWindow', isDestroyed: false }, true, 0],
  ['its page fails to load', { failing: 'loadUrl', isDestroyed: false }, true, 1],
  ['it never gets on screen', { failing: 'show', isDestroyed: false }, true, 1],
  ['the user closes it at once', { failing: 'loadUrl', isDestroyed: true }, false, 0],
])('reports whether a print window failed when %s', async (_name, given, hasFailed, destroyed) => {
  const run = async (step: string) => {
    if (step === given.failing) throw new Error(step);
  };
  const window = {
    isDestroyed: given.isDestroyed,
    on: onceReady,
    loadUrl: () => run('loadUrl'),
    // Its rejection arrives through the `readyToShow` listener, which has to pass it on; otherwise
    // `open` would wait for ever.
    show: () => run('show'),
    destroy: vi.fn(),
  };
  const printMail = createPrintMail({
    t: createTranslation('en').t,
    async createWindow() {
      await run('createWindow');
      return window as unknown as HostWindow;
    },
  });
  const opened = await printMail.open({ accountId: 'ann@x.example' });
  expect(opened.isErr()).toBe(hasFailed);
  expect(window.destroy).toHaveBeenCalledTimes(destroyed);
});

it('tells nobody that a window failed to load which the user has closed', async () => {
  const loading = Promise.withResolvers<void>();
  const listeners: Record<string, () => void> = {};
  const window = {
    isDestroyed: false,
    on: (name: string, listener: () => void) => {
      listeners[name] = listener;
    },
    loadUrl: () => loading.promise,
    destroy: vi.fn(),
  };
  const createWindow = vi.fn(async () => window as unknown as HostWindow);
  const single = createSingleWindow({
    createWindow,
    page: 'aboutWindow',
    getOptions: () => ({ width: 1, height: 1, title: '' }),
    getPageParams: () => ({}),
  });
  const opening = single.show();
  await vi.waitFor(() => expect(listeners).toHaveProperty('closed'));
  // Must be set before the load is rejected, because `open` reads it in its catch block to tell a
  // closed window from a failed one.
  window.isDestroyed = true;
  listeners.closed?.();
  loading.reject(new Error('The window has closed'));
  await opening;
  loading.promise.catch(() => undefined);
  // `show` reaches createWindow before its first await, so the count can be checked at once. Had
  // the closed window still been remembered, this call would have tried to bring it to the front
  // instead of creating a second one.
  void single.show().catch(() => undefined);
  expect(createWindow).toHaveBeenCalledTimes(2);
});

// `button` is the index that the message box answers with: 0 tries again, 1 quits. The last column
// lists the expected steps in order.
it.each([
  ['fails to open', { init: 'fails', button: 0 }, ['ask', 'relaunch', 'exit']],
  ['never opens', { init: 'hangs', button: 1 }, ['ask', 'exit']],
  ['fails while the user is asked', { init: 'fails late', button: 1 }, ['ask', 'exit']],
  ['opens while the user is asked', { init: 'is slow', button: 1 }, ['ask']],
  ['opens', { init: 'works', button: 1 }, []],
  ['fails because the application quits', { init: 'quits', button: 1 }, []],
])('asks what to do when the main window %s', async (_name, { init, button }, expected) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const steps: string[] = [];
  // `exit` only records its name here and returns, whereas the real one ends the process.
  const step = (name: string) => () => void steps.push(name);
  const opening = Promise.withResolvers<void>();
  const app = {
    arguments: [],
    isQuitting: false,
    relaunch: step('relaunch'),
    exit: step('exit') as () => never,
  };
  // Not awaited, because it waits for timers that stand still until the test advances them.
  void openMainWindow({
    mainWindow: { init: () => opening.promise },
    host: {
      app,
      dialogs: {
        async showMessageBox() {
          steps.push('ask');
          // The window opens while the box is still up. `isOpen` is therefore true when the answer
          // arrives, and button 1 no longer ends the application.
          if (init === 'is slow') opening.resolve();
          if (init === 'fails late') opening.reject(new Error(init));
          return button;
        },
      },
    },
    t: createTranslation('en').t,
  });
  if (init === 'works') opening.resolve();
  if (init === 'fails' || init === 'quits') opening.reject(new Error(init));
  // Set in time although the start has already been rejected: openMainWindow reads it only after
  // its delay of 1000 ms.
  app.isQuitting = init === 'quits';
  // Long enough for the slowest path: a start that hangs times out after 60,000 ms, and the
  // question follows 1000 ms later.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(steps).toEqual(expected);
});

it('shows the main window no sooner than there is something in it', async () => {
  let render = (): void => undefined;
  const show = vi.fn();
  const mainWindow = new MainWindow({
    session: {} as HostSession,
    title: '',
    applicationPath: '',
    createWindow: async () =>
      ({
        show,
        isMinimized: async () => false,
        on(name: string, listener: () => void) {
          if (name === 'readyToShow') render = listener;
        },
      }) as unknown as HostWindow,
  });
  await mainWindow.init();
  // As a second start asks for it.
  await mainWindow.show();
  expect(show).not.toHaveBeenCalled();
  render();
  // Showing takes a few turns, since `show` first awaits isMinimized.
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce());
});

function createTestQuitGuard(showMessageBox: (box: { message: string }) => Promise<number>) {
  const quit = vi.fn(async () => undefined);
  const beforeQuit = vi.fn((_listener: () => Promise<void>) => undefined);
  // Lets the window close until a `close` listener is registered on it.
  let closeListener = (): unknown => true;
  const window = {
    on(name: string, listener: () => unknown) {
      if (name === 'close') closeListener = listener;
    },
  } as unknown as HostWindow;
  const mainWindow = {
    opened: Promise.resolve(window),
    getHostWindow: () => window,
    show: async () => undefined,
    willQuit: false,
  } as unknown as MainWindow;
  const host = {
    app: { quit, beforeQuit },
    dialogs: { showMessageBox },
  } as unknown as DesktopHost;
  const { t } = createTranslation('en');
  const requestBackup = vi.fn();
  const guard = createQuitGuard({ host, mainWindow, t, requestBackup });
  // Runs the listener last handed to `beforeQuit` and returns its promise, so a test can wait for
  // the end of the session.
  const endSession = () => beforeQuit.mock.lastCall?.[0]();
  /** `close` returns whether the window closes at once. */
  return { guard, quit, requestBackup, endSession, close: () => closeListener() };
}

it('asks before it quits with running work, until that has ended', async () => {
  const showMessageBox = vi.fn(async (_box: { message: string }) => 1);
  const { guard, quit, close } = createTestQuitGuard(showMessageBox);
  const [first, second] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const tracked = [guard.trackWork(first.promise), guard.trackWork(second.promise)];
  first.resolve();
  await tracked[0];
  // The second work is still running, so one finished piece is not enough. The refusal comes
  // synchronously, before the user has answered.
  expect(close()).toBe(false);
  await vi.waitFor(() => expect(showMessageBox).toHaveBeenCalledOnce());
  expect(showMessageBox.mock.lastCall?.[0].message).toMatch(/^An export, import or download is/);
  expect(await guard.confirmQuit()).toBe(false);
  expect(quit).not.toHaveBeenCalled();

  second.reject(new Error('disk full'));
  // trackWork hands the failure on to its caller, but failed work counts as ended, so the next
  // close goes through.
  await expect(tracked[1]).rejects.toThrow('disk full');
  expect(close()).toBe(true);
});

it('asks before it stops work of the page, and says which', async () => {
  const showMessageBox = vi.fn(async (_box: { message: string }) => 1);
  const { guard, quit, close } = createTestQuitGuard(showMessageBox);
  guard.setUnfinishedWork('Delete: still in progress.');
  expect(close()).toBe(false);
  await vi.waitFor(() => expect(showMessageBox).toHaveBeenCalledOnce());
  expect(showMessageBox.mock.lastCall?.[0].message).toBe('Delete: still in progress.');
  expect(quit).not.toHaveBeenCalled();
  guard.setUnfinishedWork('');
  // The box would still answer 1, which refused the close above, so true means that nothing was
  // left to ask.
  expect(await guard.confirmQuit()).toBe(true);
  expect(close()).toBe(true);
});

it('lets the page finish a mail that is being sent when the desktop logs out', async () => {
  const { guard, requestBackup, endSession } = createTestQuitGuard(async () => 1);
  await endSession();
  expect(requestBackup).not.toHaveBeenCalled();
  guard.setUnfinishedWork("“Plan” hasn't been sent yet.");
  const ended = endSession();
  // There is no await before this line, so the backup must be requested before the listener first
  // yields. The listener's promise is awaited only after setReadyToQuit.
  expect(requestBackup).toHaveBeenCalledOnce();
  guard.setReadyToQuit();
  await ended;
});

describe('on a desktop without a program for message boxes', () => {
  // Rejects as Node.js does when the program to start does not exist, so no question gets an
  // answer.
  const showMessageBox = () => Promise.reject(new Error('spawn zenity ENOENT'));

  it('closes the main window in spite of unsaved drafts', async () => {
    const { guard, quit, close } = createTestQuitGuard(showMessageBox);
    guard.setUnsavedDraftCount(1);
    expect(close()).toBe(false);
    // A question that can't be asked must not keep the window open for good: the guard quits, and
    // the next close is let through.
    await vi.waitFor(() => expect(quit).toHaveBeenCalledOnce());
    expect(close()).toBe(true);
  });

  it('reloads a page that fails, and closes its window when that goes on', async () => {
    const listeners = new Map<string, (reason: string) => void>();
    const window = {
      id: 1,
      on: (name: string, listener: (reason: string) => void) => listeners.set(name, listener),
      reload: vi.fn(async () => undefined),
      destroy: vi.fn(async () => undefined),
    };
    recoverFromCrashes(window as unknown as HostWindow, async () => (await showMessageBox()) === 0);
    // Three failures within one period: the first two reload unasked, as 1 and 2 do not exceed
    // maxReloads. The third has to ask, the question fails, and the window is destroyed. The
    // `scriptMissing` listener exists only outside the development environment, so the test
    // depends on running there.
    for (const failure of ['scriptMissing', 'crashed', 'scriptMissing']) {
      listeners.get(failure)?.(failure);
    }
    await vi.waitFor(() => expect(window.destroy).toHaveBeenCalledOnce());
    expect(window.reload).toHaveBeenCalledTimes(2);
  });
});
