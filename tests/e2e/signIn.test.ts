/*
 * Checks how logins are gained, renewed, refused and removed, and what they leave behind in files,
 * cookies and page storage. The tests start the application through the shared `desktop`, wait for
 * its windows by name (`loginV2` to sign in, `index` for the home page) and steer the service
 * through `control`, which revokes tokens and holds, delays or replaces responses. Many quit and
 * start again on the same data, because the later start shows what was really stored. Some also
 * open the SQLite databases of the application or the service directly.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { chmod, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { servicePage, setUpTestDesktop, signIn, watchBrowser } from './support/desktop.ts';
import {
  accountButton,
  offlineTag,
  retryOnceBack,
  tab,
  waitForMail,
} from './support/mainWindow.ts';
import { goToSettingsPage, openSettings } from './support/settings.ts';
import { until } from './support/startApplication.ts';

const clara = 'clara.whitfield@northmere.example';
const jonas = 'jonas.adeyemi@northmere.example';
const desktop = setUpTestDesktop();

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  /**
   * Resolves to `unknown`, so callers have to cast or match the result. The results read here
   * carry their content in `value`.
   */
  invoke(namespace: string, method: string, args: unknown[]): Promise<unknown>;
};

it('signs a user in with two clicks, keeps no secret readable, and asks no second time', async () => {
  const application = desktop.start();
  const loginPage = await application.page('loginV2');
  expect(await loginPage.getByLabel('Email address').inputValue()).toBe(clara);
  await loginPage.getByRole('button', { name: 'Continue' }).click();
  const view = await servicePage(loginPage);
  // Watches before the click, because the address with the code passes by only once and the view
  // closes after the sign-in.
  const response = view.waitForRequest((request) => request.url().includes('code='));
  await view.getByRole('button', { name: 'Clara Whitfield' }).click();
  const code = new URL((await response).url()).searchParams.get('code');

  const homePage = await application.page('index');
  await accountButton(homePage).waitFor();
  await waitForMail(homePage);
  expect(view.isClosed()).toBe(true);
  // The files are examined only after the exit, so that whatever is written while quitting is
  // searched as well.
  expect(await application.quit()).toBe(0);

  const accounts = new Database(join(desktop.dataRoot, 'account.db'), { readonly: true });
  expect(accounts.prepare('SELECT email, name FROM Account').all()).toEqual([
    { email: clara, name: 'Clara Whitfield' },
  ]);
  accounts.close();

  const state = new Database(join(desktop.home, 'service/service.db'), { readonly: true });
  const tokens = state.prepare<[], { token: string }>('SELECT token FROM tokens').all();
  state.close();
  const secrets = [code, ...tokens.map(({ token }) => token)].map(String);
  // Guards the searches below against passing for want of anything to look for: more than two
  // means the code and at least two tokens.
  expect(secrets.length).toBeGreaterThan(2);
  expect(findInFiles(desktop.dataRoot, secrets)).toEqual([]);
  expect(findInFiles(join(desktop.home, '.cache'), secrets)).toEqual([]);

  const later = await desktop.start().page('index');
  await accountButton(later).waitFor();
});

/** The files below a directory that hold one of the texts, in either width of characters. */
function findInFiles(directory: string, texts: readonly string[]): string[] {
  const files = readdirSync(directory, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
  // Compares raw bytes, so databases are searched like text files. The text `ab` is looked for as
  // 61 62 and, in UTF-16, as 61 00 62 00.
  const patterns = texts.flatMap((text) => [Buffer.from(text), Buffer.from(text, 'utf16le')]);
  return files.filter((file) => {
    const content = readFileSync(file);
    return patterns.some((pattern) => content.includes(pattern));
  });
}

it('takes the response of a sign-in in the system browser, and writes its code nowhere', async () => {
  const { environment, opened } = await watchBrowser(desktop);
  // Fetches the service's own response first and changes a single switch in it. This has to come
  // before `failNext`, or this request would use up the replaced response that is meant for the
  // application.
  const known = await (await fetch(`${desktop.service.url}/autoDiscover`)).json();
  const body = { ...known, extension: { ...known.extension, browserLoginEnable: 'true' } };
  desktop.service.control.failNext({ request: '/autoDiscover', failure: { body } });

  const application = desktop.start({ environment });
  const loginPage = await application.page('loginV2');
  await loginPage.getByRole('button', { name: 'Continue' }).click();
  await loginPage.getByText('Go on in your browser').waitFor();
  // The test plays the browser here. With `redirect: 'manual'`, `fetch` doesn't follow the
  // redirect, so the query with the code can be read from the `location` header.
  const response = await fetch(await opened(), {
    method: 'POST',
    body: new URLSearchParams({ account: clara }),
    redirect: 'manual',
  });
  const { search, searchParams } = new URL(response.headers.get('location') ?? '');
  // The link arrives as the argument of a second start. That one exits with 0, and the home page
  // opens in the application that was already running.
  const later = desktop.start({ arguments: [`corvanedesktop://signedIn${search}`] });
  expect(await later.exited).toBe(0);
  await accountButton(await application.page('index')).waitFor();
  await application.quit();
  expect(findInFiles(desktop.dataRoot, [searchParams.get('code') ?? ''])).toEqual([]);
});

it('asks once to sign in again when the service no longer knows the login', async () => {
  const first = desktop.start();
  await signIn(first);
  await first.quit();
  // Revoked between the two runs, so it is the second start that meets the refusal.
  desktop.service.control.revokeTokens({ email: clara });

  const second = desktop.start();
  const loginPage = await second.page('loginV2');
  await loginPage.getByText(`Sign in again as ${clara}`).waitFor();
  await signIn(second);
  await second.quit();
  // A third start that goes straight to the home page shows that the renewed login was stored.
  await accountButton(await desktop.start().page('index')).waitFor();
});

it('asks in front of the home page, and not again after a no', async () => {
  const requested = join(desktop.home, 'asked');
  const program = join(desktop.home, 'answer');
  const respondWith = async (button: number) => {
    // Each question appends its second argument to the `asked` file, and the printed number is the
    // button that answers it.
    await writeFile(program, `#!/bin/sh\necho "$2" >> '${requested}'\necho ${button}`);
    await chmod(program, 0o755);
  };
  // Counts one question per line: a file of `a`, `b` and a final line break is trimmed and split
  // into 2. Reading rejects if nothing has been asked yet, since the file doesn't exist then.
  const questions = async () => (await readFile(requested, 'utf8')).trim().split('\n').length;

  // Button 1 declines, and the home page stays. Button 0, set further down, leads to the login
  // page.
  await respondWith(1);
  const application = desktop.start({ environment: { HOST_DIALOG_PROGRAM: program } });
  const homePage = await signIn(application);
  await waitForMail(homePage);
  desktop.service.control.revokeTokens({ email: clara });
  const refresh = () =>
    homePage.evaluate(
      (email) => NorVo.invoke('accessTokenManager', 'refreshAccessToken', [email]),
      clara,
    );
  // The refusal comes back as a resolved value with a code and not as a rejection.
  expect(await refresh()).toMatchObject({ value: { code: 'AUTH_REFRESH_TOKEN_EXPIRED' } });
  await homePage.getByText('Your sign-in has expired.').first().waitFor();
  // A second refusal after the "no" must not ask again, so the count stays at 1.
  await refresh();
  expect(await questions()).toBe(1);

  await homePage.getByRole('button', { name: 'Sign in again' }).click();
  await waitForMail(await signIn(application));
  desktop.service.control.revokeTokens({ email: clara });
  await respondWith(0);
  const nextPage = await application.page('index');
  // The login page replaces this one, before the response or even before the call: a request of the
  // page's own can be the first to be refused.
  await nextPage
    .evaluate((email) => NorVo.invoke('accessTokenManager', 'refreshAccessToken', [email]), clara)
    .catch(() => undefined);
  await application.page('loginV2');
  // Rewriting the script doesn't touch the `asked` file, so the count runs on: one question from
  // before and one now.
  expect(await questions()).toBe(2);
});

// The number says how many `GrayConfig` requests are answered with status 503 during the first
// run. With 0 that run can store its start-up data, and with 10 it signs in without this response.
// The first column only completes the title.
it.each([
  ['has kept what it needs', 0],
  ['knows nothing but its login', 10],
])('shows an account as offline that %s, until its service is back', async (_name, failures) => {
  if (failures > 0) {
    const failure = { status: 503 };
    desktop.service.control.failNext({ request: 'GrayConfig', failure, times: failures });
  }
  const first = desktop.start();
  await waitForMail(await signIn(first));
  await first.quit();

  const startService = await desktop.stopService();
  // The link is given while the service is down, and its compose view is expected at the end of
  // the test.
  const second = desktop.start({ arguments: ['mailto:ann@hollin.example'] });
  const homePage = await second.page('index');
  await accountButton(homePage).waitFor();
  // With its stored start-up data the account runs, and otherwise a gate stands in its place.
  if (failures === 0) await offlineTag(homePage).click();
  const retry = homePage.getByRole('group', { name: clara }).getByRole('button');
  await retry.waitFor();
  await retryOnceBack(retry, startService);
  // The page is asked for again on every pass, so the check still works if the retry replaces the
  // home page.
  await until('the connection', async () => {
    const page = await second.page('index');
    return (await tab(page, 'Mail').isVisible()) && !(await offlineTag(page).isVisible());
  });
  // The `mailto:` argument must have outlasted the time offline.
  await (await second.page('index')).getByRole('region', { name: 'New mail' }).waitFor();
});

it('logs out for good, and remembers nothing but the email address', async () => {
  const first = desktop.start();
  const homePage = await signIn(first);
  await accountButton(homePage).click();
  await homePage.getByRole('button', { name: 'Sign out' }).click();
  // Waiting for the login page lets the sign-out finish before the application quits.
  await first.page('loginV2');
  await first.quit();
  const loginPage = await desktop.start().page('loginV2');
  expect(await loginPage.getByLabel('Email address').inputValue()).toBe(clara);
});

/**
 * Both cookies are expected after a sign-in on the service's page, while `startSignedIn` leaves
 * only the `user` one. The pair is written in the sorted order that `cookieOwners` returns.
 */
const cookiesOf = (email: string) => [`login: ${email}`, `user: ${email}`];
/** Whom the mail service takes the browser's pages for, by their cookies. */
const cookieOwners = async (page: Page) => {
  // With an address given, the context returns only the cookies that apply to it, so those of
  // other origins don't count.
  const cookies = await page.context().cookies(desktop.service.url);
  return cookies.map(({ name, value }) => `${name}: ${value}`).sort();
};

it('signs nobody in as the former user, whose last responses come late', async () => {
  const { application, page: homePage } = await desktop.startSignedIn();
  await waitForMail(homePage);
  await expect.poll(() => cookieOwners(homePage)).toEqual([`user: ${clara}`]);
  const { control } = desktop.service;
  const request = 'CalendarQueryCalendarFolders';
  control.reset({});
  // The response is held until the login page is open, so it arrives when its user has already
  // gone.
  control.hold({ request });
  // `void` makes `evaluate` return at once. If it waited for the promise, the test would hang
  // here, because the response is released only further down. The `catch` takes the rejection that
  // signing out may cause.
  await homePage.evaluate(
    (call) => void NorVo.invoke('requestClient', 'request', [call]).catch(() => undefined),
    { accountId: clara, apiKey: request, param: {} },
  );
  // Signing out before the service has received the request could leave nothing in flight, and the
  // test would prove nothing.
  await until('the request', () => control.countRequests({})[request]);
  await accountButton(homePage).click();
  await homePage.getByRole('button', { name: 'Sign out' }).click();
  const loginPage = await application.page('loginV2');
  control.release({ request });

  await loginPage.getByLabel('Email address').fill(jonas);
  await loginPage.getByRole('button', { name: 'Continue' }).click();
  const view = await servicePage(loginPage);
  const account = view.getByRole('button', { name: 'Jonas Adeyemi' });
  // The view must have loaded before the cookies are read. By then neither the former user's
  // session nor the late response may have left one.
  await account.waitFor();
  expect(await cookieOwners(loginPage)).toEqual([]);
  await account.click();
  const nextPage = await application.page('index');
  await expect.poll(() => cookieOwners(nextPage)).toEqual(cookiesOf(jonas));
});

it('keeps several accounts side by side', async () => {
  const environment = { USE_ACCOUNT_SESSION_V2: 'true' };
  // `until` repeats the callback while it returns `false` and then passes on its result. With one
  // account ready it goes on waiting, and with exactly two it returns their display names.
  const listAccounts = (page: Page) =>
    until('two accounts that are ready', async () => {
      const list = await page.evaluate(() => NorVo.invoke('accountManager', 'getAccountList', []));
      const { value } = list as { value: { displayName: string; status: string }[] };
      const ready = value.filter(({ status }) => status === 'ready');
      return ready.length === 2 && ready.map(({ displayName }) => displayName);
    });

  const first = desktop.start({ environment });
  const homePage = await signIn(first);
  // Opens the login page for Clara although she is signed in, which gives the test a window in
  // which another person can sign in.
  await homePage.evaluate(
    (email) => NorVo.invoke('accountManager', 'reverifyAccount', [email]),
    clara,
  );
  const addPage = await first.page('loginV2');
  await addPage.getByText(`Sign in again as ${clara}`).waitFor();
  await addPage.getByLabel('Email address').fill(jonas);
  await addPage.keyboard.press('Enter');
  await (await servicePage(addPage)).getByRole('button', { name: 'Jonas Adeyemi' }).click();
  const names = ['Clara Whitfield', 'Jonas Adeyemi'];
  expect(await listAccounts(homePage)).toEqual(names);
  // The account is ready a moment before its window closes.
  await until('the end of the sign-in window', () => addPage.isClosed());
  // Somebody else has signed in than was asked for.
  const nextPage = await first.page('loginV2');
  expect(await nextPage.getByLabel('Email address').inputValue()).toBe(clara);
  // The service's page no longer knows who that was, and asks.
  expect(await cookieOwners(nextPage)).not.toContain(`login: ${jonas}`);
  await first.quit();

  const second = desktop.start({ environment });
  const later = await second.page('index');
  expect(await listAccounts(later)).toEqual(names);
  // The one that has signed in last leaves the other signed in.
  await later.evaluate((email) => NorVo.invoke('accountManager', 'logoutAccount', [email]), jonas);
  await expect.poll(() => cookieOwners(later)).toEqual([`user: ${clara}`]);
  await second.quit();
  // Clara is removed in this run, whereas Jonas was only logged out in the one before. The drafts
  // checked below depend on that difference.
  const third = desktop.start({ environment });
  const last = await third.page('index');
  await accountButton(last).click();
  await last.getByRole('listitem', { name: clara }).getByRole('button', { name: 'More' }).click();
  await last.getByRole('menuitem', { name: 'Sign out' }).click();
  await last.getByRole('button', { name: 'Remove' }).click();
  const loginPage = await third.page('loginV2');
  // The removed account leaves no drafts. Jonas, who was only signed out, finds his again.
  const databases = await loginPage.evaluate(() => indexedDB.databases());
  // The name of a drafts database ends in the Base64 form of the SHA-256 digest of the email
  // address, so it has to be computed in the same way here.
  const hasDrafts = (email: string) => {
    const digest = createHash('sha256').update(email).digest('base64');
    return databases.some(({ name }) => name === `corvane-drafts:${digest}`);
  };
  // The `true` for Jonas also confirms that `hasDrafts` builds the right name. Without it, the
  // `false` for Clara could come from a wrong name.
  expect([clara, jonas].map(hasDrafts)).toEqual([false, true]);
  await signIn(third);
});

it('opens a mailbox that a colleague has delegated', async () => {
  const application = desktop.start({ environment: { USE_ACCOUNT_SESSION_V2: 'true' } });
  const homePage = await signIn(application);
  await openSettings(homePage);
  await goToSettingsPage(homePage, 'Account and security', 'Shared mailboxes');
  const mailbox = homePage.getByRole('row', { name: 'Mei Tanaka' });
  await mailbox.getByRole('button', { name: 'Open' }).click();
  const addPage = await application.page('loginV2');
  // No address is typed here: the window opened from the mailbox's row can go on at once.
  await addPage.getByRole('button', { name: 'Continue' }).click();
  await (await servicePage(addPage)).getByRole('button', { name: '→' }).click();
  // The row loses its Open button once the mailbox has been added, so the mail view is visited
  // only then.
  await mailbox.getByRole('button', { name: 'Open' }).waitFor({ state: 'detached' });
  await tab(homePage, 'Mail').click();
  await homePage.getByText('mei.tanaka@northmere.example').first().waitFor();
});

it('stores a login that is renewed while the application quits', async () => {
  const first = desktop.start();
  await signIn(first);
  await first.quit();

  // Opened for writing, unlike in the first test, because tokens are deleted below.
  const state = new Database(join(desktop.home, 'service/service.db'));
  const newest = "SELECT max(rowid) FROM tokens WHERE kind = 'refresh'";
  // `pluck` yields the bare row number and not a row object, so two results can be compared with
  // `!==`.
  const findNewest = () => state.prepare(newest).pluck().get();
  const earlier = findNewest();
  const tokenRequest = '/oauth2/v2.0/token.json';
  const { control } = desktop.service;
  control.reset({});
  // Half a second keeps the renewal under way while the application is told to quit.
  control.delay({ request: tokenRequest, milliseconds: 500 });
  const second = desktop.start();
  // Quitting any sooner could come before the renewal has even begun.
  await until('the request', () => control.countRequests({})[tokenRequest]);
  await second.quit();
  await until('the new login', () => findNewest() !== earlier);
  // Many services take only what they have given last.
  state.exec(`DELETE FROM tokens WHERE rowid <> (${newest})`);
  state.close();
  // Reaching the home page and not the login page shows that the renewed login was stored.
  await desktop.start().page('index');
});
