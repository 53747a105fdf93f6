/*
 * Drives the main window through the sign-in states of two accounts and checks the gate in front
 * of it, the choice of the primary account, removals, and the tabs and drafts that accounts leave
 * behind. A test typically replaces the account list handler at the test backend, then makes the
 * window read the list again by an emitted accountListChanged or an awaited refresh. A restart is
 * a close followed by a new window on the same backend, with browser storage carrying over what
 * has to survive. The order of closing, changing the list and opening again therefore matters.
 */
import type { MailBackup } from 'corvane-core-sdk';
import { err, ok, serializeResult } from 'corvane-err-utils';
import { colleagueEmail, connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults, openMainWindow, renderMainWindow } from 'corvane-testing/feature';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import { openCreateCalendarEventTab } from '#web/modules/calendar/index.ts';
import { openComposeTabFromDraft, openComposeTabV2 } from '#web/modules/compose/index.ts';
import { openMailDetailTab } from '#web/modules/mail/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';
import { createIndexedDbBackupStorage } from '../drafts/createIndexedDbBackupStorage.ts';
import { beforeQuit } from '../userAgent/quitTasks.ts';
import { createPrimaryChoice } from './createPrimaryChoice.ts';

const accounts = [sampleEmail, colleagueEmail];
const failure = serializeResult(err({ code: 'BUSY', reason: 'busy' }));

/**
 * Builds a handler rather than a list, so it fits both the bridge option and backend.handle.
 * Statuses are paired with addresses by position: the first goes to sampleEmail, the second to
 * colleagueEmail. Hence listAccounts('ready') is also how a test makes the colleague's account
 * disappear, and a third status would have no address.
 */
const listAccounts =
  (...statuses: AccountInfo['status'][]) =>
  () =>
    serializeResult(
      ok(
        statuses.map((status, displayOrder) => ({
          accountId: accounts[displayOrder],
          email: accounts[displayOrder],
          displayName: '',
          avatarAddr: '',
          displayOrder,
          status,
          ...(status === 'offline' && { reauthReasonCode: 'TIMEOUT' }),
        })),
      ),
    );

/**
 * The panel can still be open from an earlier action, so the banner button is clicked only if the
 * row is absent. A test that has just closed the panel must wait until it is gone, or a fading
 * panel would be taken for an open one.
 */
async function chooseAccountAction(email: string, action: string) {
  const item = page.getByRole('listitem', { name: email });
  if (!item.query()) await page.getByRole('banner').getByRole('button', { name: /clara/i }).click();
  await item.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: action }).click();
}

it('gates offline accounts, and drops a retry while one is running', async () => {
  const retry = Promise.withResolvers<unknown>();
  const { backend } = await openMainWindow({
    bridge: {
      'accountManager.getAccountList': listAccounts('offline', 'reauth_required'),
      'accountManager.retryAccount': () => retry.promise,
    },
  });
  await expect.element(page.getByText('You are offline')).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);

  const button = (email: string) => page.getByRole('group', { name: email }).getByRole('button');
  // The first click starts the retry, which stays pending until the test resolves it. The second
  // click and the one on the other account arrive meanwhile and must be dropped, hence one
  // retryAccount call and no reverifyAccount call below. One guard covers all accounts.
  await button(sampleEmail).dblClick();
  await button(colleagueEmail).click();
  await expect.element(button(sampleEmail)).toHaveClass(/loading/);
  retry.resolve(failure);
  await expect.element(page.getByText(/can't be loaded.*BUSY/)).toBeVisible();
  await expect.element(button(sampleEmail)).not.toHaveClass(/loading/);
  expect(backend.callsOf('accountManager.retryAccount')).toEqual([[sampleEmail]]);
  expect(backend.callsOf('accountManager.reverifyAccount')).toEqual([]);
  expect(backend.callsOf('accountManager.setPrimaryAccount')).toEqual([]);
  expect(backend.callsOf('homepageLoad.ready')).toEqual([]);

  backend.handle('accountManager.getAccountList', listAccounts('ready'));
  backend.emit('accountManager', 'accountListChanged');
  await expect.element(page.getByRole('tab', { name: 'Mail' })).toBeVisible();

  // What the main process wants to open must wait while the gate is back.
  expect(backend.callsOf('homepageLoad.stopped')).toEqual([]);
  backend.handle('accountManager.getAccountList', listAccounts('reauth_required'));
  backend.emit('accountManager', 'accountListChanged');
  await expect.poll(() => backend.callsOf('homepageLoad.stopped')).toHaveLength(1);
});

it('offers a new sign-in when every login has expired, and a retry when the list fails', async () => {
  const { backend, runtime } = await openMainWindow({
    bridge: {
      'accountManager.getAccountList': () => failure,
      'accountManager.reverifyAccount': () => serializeResult(ok()),
    },
  });
  await expect.element(page.getByText(/BUSY/)).toBeVisible();
  // The codes tell apart why there is no primary SDK. BUSY is passed on from the list that could
  // not be read, while ACCOUNT_NOT_FOUND below means that the list was read but holds no ready
  // account.
  expect((await runtime.getPrimaryAccountCoreSdk()).value).toMatchObject({ code: 'BUSY' });

  backend.handle('accountManager.getAccountList', listAccounts('reauth_required'));
  await page.getByRole('main').getByRole('button').click();
  await page.getByRole('button', { name: 'Sign in again' }).click();
  await expect
    .poll(() => backend.callsOf('accountManager.reverifyAccount'))
    .toEqual([[sampleEmail]]);
  expect((await runtime.getPrimaryAccountCoreSdk()).value).toMatchObject({
    code: 'ACCOUNT_NOT_FOUND',
  });
});

it('offers a new sign-in in place of the mail of an account whose login has expired', async () => {
  const { backend } = await renderMainWindow({
    accounts: [sampleEmail],
    url: `/mail/@${colleagueEmail}/inbox/all`,
    bridge: {
      'accountManager.getAccountList': listAccounts('ready', 'reauth_required'),
      'accountManager.reverifyAccount': () => serializeResult(ok()),
    },
  });
  await page.getByRole('alert').getByRole('button', { name: 'Sign in again' }).click();
  await expect
    .poll(() => backend.callsOf('accountManager.reverifyAccount'))
    .toEqual([[colleagueEmail]]);
});

it('lists what an expired account has only on this computer, and copies its text', async () => {
  const earlier = await renderMainWindow({ accounts });
  const { mailSDK } = unwrap(await earlier.runtime.accounts.getAccountCoreSdk(colleagueEmail));
  const composer = mailSDK.createComposeNewMailRM({ subject: 'Crane 7' });
  unwrap(await composer.init());
  // Writes a backup without saving the mail as a draft, so its text is only on this computer. It
  // is awaited before the window closes, because the second window has to find it.
  await composer.backUpAtOnce('<p>It stands still.</p><p>Call me.</p>');
  earlier.close();
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  onTestFinished(() => void copied.mockRestore());

  const { backend } = earlier;
  backend.handle('accountManager.getAccountList', listAccounts('ready', 'reauth_required'));
  const { runtime } = await renderMainWindow({ backend, accounts });
  await page.getByRole('button', { name: 'Drafts on this computer' }).click();
  const drafts = page.getByRole('dialog').getByRole('region', { name: colleagueEmail });
  await expect.element(drafts.getByRole('button', { name: 'Sign in again' })).toBeVisible();
  await drafts.getByRole('listitem').getByRole('button', { name: 'Copy' }).click();
  await expect.poll(() => copied.mock.lastCall).toEqual(['It stands still.\nCall me.']);

  // Without any other account, too.
  backend.handle(
    'accountManager.getAccountList',
    listAccounts('reauth_required', 'reauth_required'),
  );
  // No event is emitted here, so the refresh has to bring in the new list. With both logins
  // expired, the draft must appear in the main area instead of a dialog, its subject ahead of the
  // address.
  await runtime.desktopAccountDirectory.refresh();
  await expect
    .element(page.getByRole('main').getByRole('listitem'))
    .toMatchTextContent(new RegExp(`Crane 7.*${colleagueEmail}`));
  expect(await findAccessibilityFaults()).toEqual([]);
});

it('replaces a primary account that is offline, until its service is back', async () => {
  // Plays the choice stored by the main process: setPrimaryAccount writes it and getPrimaryAccount
  // reads it, so a replacement made by the window outlives the restarts in this test.
  let preferred: string = sampleEmail;
  const { backend, sdk, runtime, close } = await renderMainWindow({
    accounts,
    bridge: {
      'accountManager.getAccountList': listAccounts('offline', 'ready'),
      'accountManager.getPrimaryAccount': () => serializeResult(ok(preferred)),
      'accountManager.setPrimaryAccount': (email) => {
        preferred = email as string;
        return serializeResult(ok());
      },
    },
  });
  // sampleEmail is preferred but offline, so the first ready account takes over. The replacement
  // is also written to the stored choice, and only the ready account gets an SDK.
  expect(sdk.accountId).toBe(colleagueEmail);
  expect(backend.callsOf('accountManager.setPrimaryAccount')).toEqual([[colleagueEmail]]);
  expect(runtime.accountSdkController.getAccountIds()).toEqual([colleagueEmail]);
  await expect
    .element(page.getByRole('banner').getByRole('button', { name: 'Offline' }))
    .toBeVisible();

  backend.handle('accountManager.getAccountList', listAccounts('ready', 'ready'));
  backend.emit('accountManager', 'accountListChanged');
  const { snapshot } = runtime.desktopAccountDirectory;
  // The stored choice is colleagueEmail by now, and that account is still ready. Resolving from
  // the stored id alone would stay there, so the window has to remember which account it replaced.
  await expect.poll(() => snapshot.getValue().primaryAccountId).toBe(sampleEmail);

  // The service may only be back after a restart, unless the user has chosen another account.
  backend.handle('accountManager.getAccountList', listAccounts('offline', 'ready'));
  await runtime.desktopAccountDirectory.refresh();
  expect(preferred).toBe(colleagueEmail);
  close();
  backend.handle('accountManager.getAccountList', listAccounts('ready', 'ready'));
  const restarted = await renderMainWindow({ backend, accounts });
  expect(restarted.sdk.accountId).toBe(sampleEmail);
  // A choice by the user, unlike a replacement, must also end the wait for the replaced account.
  // Both accounts are ready at the next start, and colleagueEmail stays primary.
  await restarted.runtime.desktopAccountDirectory.setPrimary(colleagueEmail);
  restarted.close();
  expect((await renderMainWindow({ backend, accounts })).sdk.accountId).toBe(colleagueEmail);
});

it('protects unsaved work from a primary switch and from an expired login', async () => {
  const { backend, runtime, tabController, sdk } = await renderMainWindow({ accounts });
  const allowClosing = tabController.addRemoveListener('mail:main', ({ tryPrevent }) =>
    tryPrevent(() => undefined),
  );
  const warning = page.getByRole('alert').filter({ hasText: /unsaved changes first.*“Mail”/ });
  await chooseAccountAction(colleagueEmail, 'Set as primary');
  await warning.getByRole('button').click();
  await expect.element(warning).not.toBeInTheDocument();
  // The click beside the panel has closed it, and it fades out.
  await expect.element(page.getByRole('dialog', { name: 'Account' })).not.toBeInTheDocument();
  // Signing out the primary account would make the colleague's account primary. The check for
  // unsaved work therefore comes before the removal question and gives the same warning as the
  // switch did.
  await chooseAccountAction(sampleEmail, 'Sign out');
  await expect.element(warning).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);

  backend.handle('accountManager.getAccountList', listAccounts('reauth_required', 'ready'));
  await runtime.desktopAccountDirectory.refresh();
  // The first refresh finds the expired login while the tab still objects to closing, the second
  // one after the objection is withdrawn. The check with toBe asks for the very SDK that the
  // window started with, not for a new one of the same account.
  allowClosing();
  await runtime.desktopAccountDirectory.refresh();
  expect(runtime.accountSdkController.getRunningSdk(sampleEmail)).toBe(sdk);
});

it('keeps an expired primary account while a mail is written, and returns to it after a new sign-in', async () => {
  const { backend, runtime, tabController } = await renderMainWindow({ accounts });
  // Whether the window has the focus decides if an expired account may be replaced, so the test
  // fixes the answer instead of relying on the browser it runs in.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => void hasFocus.mockRestore());
  // Telemetry always has something to do then.
  onTestFinished(beforeQuit(async () => undefined));
  async function setStatus(...statuses: AccountInfo['status'][]) {
    backend.handle('accountManager.getAccountList', listAccounts(...statuses));
    await runtime.desktopAccountDirectory.refresh();
    return runtime.desktopAccountDirectory.snapshot.getValue().primaryAccountId;
  }
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const subject = page.getByRole('textbox', { name: 'Subject' });
  await subject.fill('Crane 7');
  // Kept to compare identity later: a rebuilt editor would have a new element, even if its text
  // were restored.
  const field = subject.element();
  expect(await setStatus('reauth_required', 'ready')).toBe(sampleEmail);
  // Types into whatever has the focus, without a locator, so the words arrive only if the refresh
  // left the focus in the field.
  await userEvent.keyboard(' stands still');
  expect(subject.element()).toBe(field);
  await expect.element(subject).toHaveValue('Crane 7 stands still');

  // Once the mail is closed, the next two steps differ only in the focus: a focused window keeps
  // the expired account, an unfocused one moves to colleagueEmail. At last sampleEmail is ready
  // again and takes its place back.
  for (const { key, moduleType } of tabController.tabInfos) {
    if (moduleType === 'compose') tabController.remove(key, { force: true });
  }
  await expect.element(subject).not.toBeInTheDocument();
  expect(await setStatus('reauth_required', 'ready'), 'in use').toBe(sampleEmail);
  hasFocus.mockReturnValue(false);
  expect(await setStatus('reauth_required', 'ready'), 'left alone').toBe(colleagueEmail);
  expect(await setStatus('ready', 'ready')).toBe(sampleEmail);
});

it('keeps an expired primary account in front of a user who reads its mail', async () => {
  const { backend, runtime } = await renderMainWindow({ accounts });
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => void hasFocus.mockRestore());
  await page.getByRole('main').getByRole('cell').first().click();
  const { snapshot, refresh } = runtime.desktopAccountDirectory;
  backend.handle('accountManager.getAccountList', listAccounts('reauth_required', 'ready'));
  await refresh();
  expect(snapshot.getValue().primaryAccountId).toBe(sampleEmail);
  hasFocus.mockReturnValue(false);
  await refresh();
  expect(snapshot.getValue().primaryAccountId).toBe(colleagueEmail);
});

it('returns to a primary account that the user has retried', async () => {
  let preferred: string = sampleEmail;
  const { backend, runtime } = await renderMainWindow({
    accounts,
    bridge: {
      'accountManager.getAccountList': listAccounts('offline', 'ready'),
      'accountManager.getPrimaryAccount': () => serializeResult(ok(preferred)),
      'accountManager.setPrimaryAccount': (accountId: string) => {
        preferred = accountId;
        return serializeResult(ok());
      },
      'accountManager.retryAccount': () => serializeResult(ok()),
    },
  });
  // Focus and a selected mail hold the primary account in the test above. Here they must not,
  // because the user asked for the change: onRetryAccount calls expectChange on the directory
  // before it calls the bridge.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => void hasFocus.mockRestore());
  const { snapshot } = runtime.desktopAccountDirectory;
  expect(snapshot.getValue().primaryAccountId).toBe(colleagueEmail);
  await page.getByRole('main').getByRole('cell').first().click();
  await page.getByRole('button', { name: 'Retry' }).first().click();
  await expect.poll(() => backend.callsOf('accountManager.retryAccount')).toHaveLength(1);
  backend.handle('accountManager.getAccountList', listAccounts('ready', 'ready'));
  backend.emit('accountManager', 'accountListChanged');
  await expect.poll(() => snapshot.getValue().primaryAccountId).toBe(sampleEmail);
});

it('returns to the earliest of several replaced primary accounts that can be used', () => {
  onTestFinished(() => localStorage.clear());
  let preferredId = 'a';
  // Starting from a, the first step replaces a by b and the second replaces b by c, so two
  // accounts wait to return. In the third step b is usable and a is not, so b comes back. The wait
  // for a must outlast that, as the fourth step returns to a although b still works.
  const steps = [
    { usable: 'bc', primary: 'b' },
    { usable: 'c', primary: 'c' },
    { usable: 'bc', primary: 'b' },
    { usable: 'abc', primary: 'a' },
  ];
  for (const { usable, primary } of steps) {
    const accounts = [...'abc'].map((accountId, displayOrder) => ({
      accountId,
      email: accountId,
      displayName: '',
      avatarAddr: '',
      displayOrder,
      status: usable.includes(accountId) ? ('ready' as const) : ('reauth_required' as const),
    }));
    // As after a restart.
    const { choose } = createPrimaryChoice(() => false);
    const chosen = choose({ accounts, preferredId, currentId: undefined });
    expect(chosen, usable).toBe(primary);
    preferredId = primary;
  }
});

it('replaces an expired primary account although unchanged settings are open', async () => {
  const url = '/settings?menuId=anti-spam';
  const { backend, runtime } = await renderMainWindow({ accounts, url });
  // The disabled button shows that the settings are loaded and hold no change. Without this wait,
  // the refresh could come before the page is there, and the test would say nothing about open
  // settings.
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  backend.handle('accountManager.getAccountList', listAccounts('reauth_required', 'ready'));
  await runtime.desktopAccountDirectory.refresh();
  const { primaryAccountId } = runtime.desktopAccountDirectory.snapshot.getValue();
  expect(primaryAccountId).toBe(colleagueEmail);
});

it('removes an account with its tabs and its SDK, unless the accounts changed meanwhile', async () => {
  const { backend, runtime, tabController } = await renderMainWindow({ accounts });
  openMailDetailTab({ type: 'mail', mailId: '2_1', accountId: colleagueEmail });
  // Names match by substring unless exact is set, and 'Remove from this computer' would fit too.
  const removeButton = page.getByRole('button', { name: 'Remove', exact: true });
  backend.handle('accountManager.removeAccount', () => {
    backend.handle('accountManager.getAccountList', listAccounts('ready'));
    backend.emit('accountManager', 'accountListChanged');
    return serializeResult(ok());
  });

  await chooseAccountAction(colleagueEmail, 'Sign out');
  await expect.element(removeButton).toBeVisible();
  // The account goes from ready to offline while the question is open. The statuses before and
  // after differ, so isRemovalConfirmationStale returns true and the click must not reach the
  // bridge.
  backend.handle('accountManager.getAccountList', listAccounts('ready', 'offline'));
  await runtime.desktopAccountDirectory.refresh();
  await removeButton.click();
  await expect.element(page.getByText(/nothing was removed/)).toBeVisible();
  await expect.element(removeButton).not.toBeInTheDocument();
  expect(backend.callsOf('accountManager.removeAccount')).toEqual([]);

  // The click beside the panel closes it, and the wait for the row keeps chooseAccountAction from
  // using the old one. The menu item has another name now that the account is offline.
  await userEvent.click(page.getByRole('tab', { name: 'Mail', exact: true }));
  await expect
    .element(page.getByRole('listitem', { name: colleagueEmail }))
    .not.toBeInTheDocument();
  await chooseAccountAction(colleagueEmail, 'Remove from this computer');
  // The keys hold the address in three positions: at the end, inside a path and inside a JSON
  // array. A cleanup that looks for a single prefix or suffix would leave some of them behind.
  localStorage.setItem(`mail-auditor:${colleagueEmail}`, 'false');
  localStorage.setItem(`contacts-nav-tree/${colleagueEmail}/personal`, 'true');
  localStorage.setItem(JSON.stringify(['webmail', colleagueEmail, 'searchHistory']), '[]');
  await removeButton.click();
  await expect
    .poll(() => tabController.tabInfos.map(({ moduleType }) => moduleType))
    .not.toContain('mail-detail');
  expect(runtime.accountSdkController.getAccountIds()).toEqual([sampleEmail]);
  await expect.poll(() => Object.keys(localStorage).join()).not.toContain(colleagueEmail);
});

it('names what a removal stops and deletes, and leaves no draft of the account behind', async () => {
  const { backend, runtime } = await renderMainWindow({
    accounts,
    bridge: {
      'mailExport.getExportTasks': () =>
        serializeResult(ok([{ accountEmail: colleagueEmail, status: 'exporting' }])),
    },
  });
  const openDrafts = async (accountId: string) => {
    const { deps } = unwrap(await runtime.accounts.getAccountCoreSdk(accountId));
    return deps.getDraftStorage();
  };
  // Only the fields that this test needs are set, hence the cast through unknown. Berth 3 awaits a
  // save and Crane 7 does not, so the question has to name drafts of both kinds.
  const draft = (subject: string) =>
    ({
      id: subject,
      awaitsSave: subject === 'Berth 3',
      savedTime: 1,
      localFiles: [],
      sendMailData: { subject },
    }) as unknown as MailBackup;
  const drafts = await openDrafts(colleagueEmail);
  for (const subject of ['Berth 3', 'Crane 7']) unwrap(await drafts.set(draft(subject)));
  const kept = await openDrafts(sampleEmail);
  unwrap(await kept.set(draft('Lease')));
  const listLeft = async () => {
    const storage = createIndexedDbBackupStorage<MailBackup>('drafts', colleagueEmail);
    return unwrap(await storage.list()).map(({ id }) => id);
  };
  backend.handle('accountManager.removeAccount', () => failure);

  await chooseAccountAction(colleagueEmail, 'Sign out');
  const question = page.getByRole('dialog', { name: /^Remove/ });
  await expect.element(question).toMatchTextContent(/export.*still running.*Berth 3.*Crane 7/);
  await expect.element(question).not.toMatchTextContent('Lease');
  const remove = question.getByRole('button', { name: 'Remove' });
  await remove.click();
  await expect.element(page.getByText(/BUSY/).first()).toBeVisible();
  // A removal that fails must keep the drafts. With two accounts in the list, onRemoveAccount
  // deletes them only after the bridge has reported success.
  expect(await listLeft()).toEqual(['Berth 3', 'Crane 7']);
  await expect
    .element(page.getByRole('listitem', { name: colleagueEmail }))
    .not.toBeInTheDocument();

  backend.handle('accountManager.removeAccount', () => {
    backend.handle('accountManager.getAccountList', listAccounts('ready'));
    backend.emit('accountManager', 'accountListChanged');
    return serializeResult(ok());
  });

  await chooseAccountAction(colleagueEmail, 'Sign out');
  await remove.click();
  await expect.poll(listLeft).toEqual([]);
  // An editor may still be closing.
  await drafts.set(draft('Crane 8'));
  // The late write went through a storage handle that was opened before the removal. It must leave
  // nothing behind, or a draft of the removed account would be back on the computer.
  expect(await listLeft()).toEqual([]);
  expect(unwrap(await kept.list())).toHaveLength(1);
});

it('returns the mail tab to the inbox when its account is gone or no longer the default', async () => {
  const { backend, runtime, tabController, history } = await renderMainWindow({ accounts });
  const getPath = () => history.location.pathname;
  const showSent = (account: { accountId?: string }) =>
    tabController.pushState('mail:main', {
      navInfo: 'sentitems',
      mailListFilterMode: 'all',
      ...account,
    });

  showSent({ accountId: colleagueEmail });
  await runtime.desktopAccountDirectory.refresh();
  expect(getPath()).toBe(`/mail/@${colleagueEmail}/sentitems/all`);
  backend.handle('accountManager.getAccountList', listAccounts('ready'));
  await runtime.desktopAccountDirectory.refresh();
  expect(getPath()).toBe('/mail/inbox/all');

  showSent({});
  // This time the tab names no account and so follows the default. When colleagueEmail becomes
  // primary in place of sampleEmail, the sent folder of the one must not silently turn into that
  // of the other.
  backend.handle('accountManager.getAccountList', listAccounts('offline', 'ready'));
  await runtime.desktopAccountDirectory.refresh();
  expect(getPath()).toBe('/mail/inbox/all');
});

describe('the tabs of an account that is not ready at the start', () => {
  const listDraftOwners = ({ tabInfos }: TabController) =>
    tabInfos.flatMap(({ moduleType, props }) =>
      moduleType === 'compose' && 'accountId' in props ? [props.accountId] : [],
    );

  /** Leaves a draft of each account open, and restarts while one of them can't be used. */
  async function restartWith(...statuses: AccountInfo['status'][]) {
    const { backend, runtime, tabController, close } = await renderMainWindow({ accounts });
    // From when the colleague's account was the primary one.
    const outdated = { moduleType: 'drive', location: { pathname: '', search: '', hash: '' } };
    // Stored tabs are kept under the address of the primary account. In one of the restarts
    // colleagueEmail becomes primary, and this old drive tab must not come back then.
    localStorage.setItem(
      `webmail-tabs:${colleagueEmail}`,
      JSON.stringify({ version: 1, tabInfos: [outdated] }),
    );
    tabController.pushState('mail:main', { navInfo: 'sentitems', mailListFilterMode: 'all' });
    for (const accountId of accounts) {
      const sdk = unwrap(await runtime.accounts.getAccountCoreSdk(accountId));
      const composer = sdk.mailSDK.createComposeNewMailRM({ subject: 'Crane 7' });
      unwrap(await composer.init());
      openComposeTabFromDraft(sdk, unwrap(await composer.saveDraft()).draftMailId);
    }
    // Closed before the list changes, so that the new window is the first to see these statuses.
    close();
    backend.handle('accountManager.getAccountList', listAccounts(...statuses));
    return { backend, restarted: await renderMainWindow({ backend, accounts }) };
  }

  // In the first row the primary account changes, so the mail tab falls back to the inbox. In the
  // second, sampleEmail stays primary and its sent folder is kept.
  it.each([
    { statuses: ['reauth_required', 'ready'], ready: colleagueEmail, folder: 'inbox' },
    { statuses: ['ready', 'offline'], ready: sampleEmail, folder: 'sentitems' },
  ] as const)('open behind the shown one once it is: %j', async ({ statuses, ready, folder }) => {
    const { backend, restarted } = await restartWith(...statuses);
    expect(listDraftOwners(restarted.tabController)).toEqual([ready]);
    restarted.close();

    // A second start with the same list. The draft tab of the unusable account is not shown, but
    // it must not be forgotten by a window that could not open it.
    const { runtime, tabController } = await renderMainWindow({ backend, accounts });
    expect(listDraftOwners(tabController)).toEqual([ready]);
    expect(tabController.tabInfos[0]?.state).toMatchObject({ navInfo: folder });
    expect(tabController.tabInfos.map(({ moduleType }) => moduleType)).not.toContain('drive');
    const { focusedTabKey } = tabController;
    backend.handle('accountManager.getAccountList', listAccounts('ready', 'ready'));
    await runtime.desktopAccountDirectory.refresh();
    // Both sides are sorted, since only the set of owners matters here. The unchanged
    // focusedTabKey then shows that the late tab opened behind the one in front.
    await expect.poll(() => listDraftOwners(tabController).toSorted()).toEqual(accounts.toSorted());
    expect(tabController.focusedTabKey).toBe(focusedTabKey);
  });

  // The openers leave work in front in different forms: a saved draft, a mail with a typed subject
  // and an event with a typed title. Their keys become part of the test names.
  const openers = {
    async draft({ accountId, mailSDK }: CoreSDK) {
      const composer = mailSDK.createComposeNewMailRM({ subject: 'Crane 7' });
      unwrap(await composer.init());
      const { draftMailId } = unwrap(await composer.saveDraft());
      openComposeTabFromDraft({ accountId, mailSDK }, draftMailId);
    },
    async 'unsaved mail'({ accountId, mailSDK }: CoreSDK) {
      openComposeTabV2({ accountId, composer: mailSDK.createComposeNewMailRM() });
      await page.getByRole('textbox', { name: 'Subject' }).fill('Crane 7');
    },
    async 'unsaved event'({ accountId, calendarSDK }: CoreSDK) {
      openCreateCalendarEventTab({ accountId, calendarSDK });
      await page.getByRole('textbox', { name: 'Title' }).fill('Crane 7');
    },
  };

  it.each(Object.entries(openers))('lead to the %s that was in front', async (_name, open) => {
    const { backend, runtime, close } = await renderMainWindow({ accounts });
    await open(unwrap(await runtime.accounts.getAccountCoreSdk(colleagueEmail)));
    const getStored = () => localStorage.getItem(`webmail-tabs:${sampleEmail}`);
    // Waits until the stored tabs carry an id by which the work can be found again. A window
    // closed earlier might leave nothing to return to.
    await expect.poll(getStored).toMatch(/draftMailId|localDraftId|backupId/);
    close();
    backend.handle('accountManager.getAccountList', listAccounts('ready', 'offline'));
    // A whole start and close while the account is offline. The hint about the work that was in
    // front must outlast it.
    (await renderMainWindow({ backend, accounts })).close();

    const restarted = await renderMainWindow({ backend, accounts });
    backend.handle('accountManager.getAccountList', listAccounts('ready', 'ready'));
    await restarted.runtime.desktopAccountDirectory.refresh();
    await expect.element(page.getByText(/^You were still writing “Crane 7/)).toBeVisible();
  });

  it('are forgotten with the account', async () => {
    const { backend, restarted } = await restartWith('ready', 'reauth_required');
    const getStored = () => localStorage.getItem(`webmail-tabs:${sampleEmail}`);
    // Makes sure that the address is stored at first, or the check after the removal would pass
    // without proving anything.
    expect(getStored()).toContain(`@${colleagueEmail}`);
    backend.handle('accountManager.getAccountList', listAccounts('ready'));
    await restarted.runtime.desktopAccountDirectory.refresh();
    await expect.poll(getStored).not.toContain(`@${colleagueEmail}`);
  });
});

// The decision is the switch or more than one account. One account follows the switch, while
// 'false' with two accounts still gives true, so that those already signed in are offered at the
// next start.
it.each([
  ['true', [sampleEmail], true],
  ['false', [sampleEmail], false],
  ['false', accounts, true],
])(
  'with the switch %s and %j, offers several accounts next time: %s',
  async (value, signedIn, expected) => {
    const backend = await connectTestBackend({ accounts: signedIn });
    const graySwitches = { gray_enable_desktop_multi_account: value };
    await backend.control.setPolicy({ email: sampleEmail, graySwitches });
    await renderMainWindow({ backend });
    await expect
      .poll(() => backend.callsOf('systemConfig.cacheMultiAccountEnabled').at(-1))
      .toEqual([expected]);
  },
);
