import { sampleEmail, type TestBackend, unwrap } from 'corvane-testing/browser';
import { delayView, renderFeature } from 'corvane-testing/feature';
import { getI18n } from 'react-i18next';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useAccountManagement } from '#web/hooks/index.ts';
import { classicEditor, mailEditor } from '#web/modules/editor/index.ts';
import {
  CompactComposePage,
  detachComposerFromTab,
  openComposeTabFromDraft,
  openComposeTabV2,
  openReplyComposeTab,
  useLocalDraftListModal,
} from '../index.ts';
import {
  autoSaveUntil,
  bodyEditor,
  button,
  composePage,
  dialog,
  editorUnderTest,
  findDrafts,
  findMails,
  findReceived,
  jonas,
  mei,
  poll,
  recipientInput,
  renderWindow,
  sendButton,
  startWriting,
  subject,
  subjectInput,
  whenBodyFocused,
} from '../testing/composeWindow.ts';

const text = 'Half a morning of work';
type Control = TestBackend['control'];

const isOnServer = async (backend: TestBackend) =>
  (await findDrafts(backend))[0]?.body?.includes(text);
const isShownAsLocal = () => page.getByText('Saved on this computer only').query();

const failSaves =
  (failure: Parameters<Control['failNext']>[0]['failure']) => (backend: TestBackend) =>
    backend.control.failNext({ request: 'MailSaveMail', failure, times: 100 });

describe('after the window is gone without warning', () => {
  it.each<[string, (backend: TestBackend) => unknown, 'server' | 'computer']>([
    ['nothing else went wrong', () => undefined, 'server'],
    ['the token expired', ({ control }) => control.expireTokens({ email: sampleEmail }), 'server'],
    ['saves were cut', failSaves('cutConnection'), 'computer'],
    ['saves were refused', failSaves({ status: 503 }), 'computer'],
    ['the service was down', (backend) => backend.stopService(), 'computer'],
  ])('the text comes back if %s', async (name, causeFault, keptOn) => {
    const { backend, close, composer } = await startWriting('');
    await causeFault(backend);
    await userEvent.keyboard(text);
    await autoSaveUntil(
      keptOn === 'server' ? () => page.getByText(/^Draft saved/).query() : isShownAsLocal,
    );
    close();
    // A page that crashes gets no last save through.
    await composer.whenIdle();

    if (name === 'the service was down') await backend.startService();
    await backend.control.reset({});
    const { tabController, composeTabs, whenClosed } = await renderWindow({ backend });
    tabController.focus(composeTabs()[0]?.key ?? '');
    await expect.element(bodyEditor()).toMatchTextContent(text);
    await sendButton().click();
    await whenClosed();
    expect((await findReceived(backend))[0]?.body).toContain(text);
    expect(await findDrafts(backend)).toEqual([]);
  });

  it('a mail that is sent while its editor loads leaves as it was written', async () => {
    const first = await renderWindow();
    const composer = first.sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject });
    unwrap(await composer.init());
    // What only the page of the editor has, such as the box in which a wide table scrolls.
    const mark = editorUnderTest.isClassic
      ? 'data-editing-mark="unwrap"'
      : 'class="corvane-table-scroll"';
    const table = '<table><tbody><tr><td>Pier 2</td></tr></tbody></table>';
    await composer.backUpAtOnce(`<div ${mark}>${table}</div>`);
    first.close();

    const loadCode = editorUnderTest.isClassic
      ? await delayView(classicEditor)
      : await delayView(mailEditor);
    const { backend } = first;
    const { tabController, composeTabs, whenClosed } = await renderWindow({ backend });
    await poll(composeTabs).toHaveLength(1);
    tabController.focus(composeTabs()[0]?.key ?? '');
    await expect.element(sendButton()).toBeEnabled();
    await subjectInput().click();
    await userEvent.keyboard('{Tab}Good morning');
    await sendButton().click();
    await expect.element(composePage()).toHaveAttribute('aria-busy', 'true');
    loadCode();
    await whenClosed();
    const [received] = await findReceived(backend);
    expect(received?.body).toMatch(/Good morning.*Pier 2/s);
    expect(received?.body).not.toContain(mark);
  });
});

it.each(['at once', 'with the next save', 'with the next send'])(
  'a mail whose response was lost before the window was gone leaves once, and closes %s',
  async (time) => {
    const isReachable = time === 'at once';
    const { backend, close, composer } = await startWriting(text);
    await userEvent.keyboard('{Enter}A & B');
    await backend.control.failNext({ request: 'MailSendMail', failure: 'halfJson' });
    await sendButton().click();
    await expect.element(dialog()).toBeVisible();
    close();
    await composer.whenIdle();

    if (!isReachable) await failSaves({ status: 503 })(backend);
    const { tabController, composeTabs, whenClosed } = await renderWindow({ backend });
    if (!isReachable) {
      tabController.focus(composeTabs()[0]?.key ?? '');
      await expect.element(bodyEditor()).toMatchTextContent(text);
      await backend.control.reset({});
      if (time === 'with the next send') await sendButton().click();
      else await autoSaveUntil(() => composeTabs().length === 0);
      await expect.element(page.getByText('Mail sent')).toBeVisible();
    }
    await whenClosed();
    expect(await findReceived(backend)).toHaveLength(1);
    expect(await findDrafts(backend)).toEqual([]);
  },
);

it('other work comes back while the service hasn’t told yet whether a mail has left', async () => {
  const { backend, sdk, close, composer } = await startWriting(text);
  await backend.control.failNext({ request: 'MailSendMail', failure: 'halfJson' });
  await sendButton().click();
  await button('OK').click();
  // One whose tab wasn't stored yet.
  const other = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject: 'Berth 13' });
  await other.init();
  await other.backUpAtOnce(text);
  close();
  await composer.whenIdle();

  await backend.control.hold({ request: 'MailSaveMail' });
  const next = await renderWindow({ backend });
  await expect.element(page.getByText(/^You were still writing “Berth 13/)).toBeVisible();
  expect(next.composeTabs()).toHaveLength(2);
  await backend.control.release({ request: 'MailSaveMail' });
  await poll(next.composeTabs).toHaveLength(1);
});

it('a draft reaches the service soon after the connection returns', async () => {
  const { backend } = await startWriting('');
  const reportUnreachable = (...ids: string[]) =>
    backend.emit('networkConnectStatus', 'onUnreachableAccountsChange', ids);
  reportUnreachable(sampleEmail);
  await backend.control.failNext({ request: 'MailSaveMail', failure: 'cutConnection', times: 100 });
  await userEvent.keyboard(text);
  await autoSaveUntil(isShownAsLocal);
  await backend.control.reset({});
  reportUnreachable();
  await autoSaveUntil(() => isOnServer(backend));
});

it('an address that is still being typed is saved, and typing goes on', async () => {
  const { backend, closeComposeTab } = await startWriting(text);
  const to = recipientInput('To');
  await to.click();
  await userEvent.keyboard('mei.tan');
  const readDraft = async () => (await findDrafts(backend))[0]?.to?.map(({ email }) => email);
  await autoSaveUntil(async () => (await readDraft())?.includes('mei.tan'));
  expect(await readDraft()).toEqual([jonas.email, 'mei.tan']);
  await expect.element(to).toHaveFocus();
  await userEvent.keyboard('aka@northmere.example');
  await expect.element(to).toHaveValue(mei.email);

  closeComposeTab();
  await button('Save').click();
  await poll(readDraft).toEqual([jonas.email, mei.email]);
});

it('people who are being chosen in the address book are saved, until that is cancelled', async () => {
  const { backend } = await startWriting(text);
  await button('Choose recipients').click();
  await page.getByRole('button', { name: /^Ben Larsen/ }).click();
  const hasBen = async () =>
    (await findDrafts(backend))[0]?.to?.some(({ email }) => email.startsWith('ben.larsen'));
  await autoSaveUntil(async () => (await hasBen()) === true);
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await autoSaveUntil(async () => (await hasBen()) === false);
});

describe('an attachment', () => {
  const refuseUpload = ({ control }: TestBackend) =>
    control.failNext({ request: '/attachment/uploadex', failure: { status: 500 } });
  const plan = () => new File(['north pier'], 'plan.txt');
  const card = () => page.getByRole('group', { name: 'plan.txt', exact: true });

  async function expectDelivery(backend: TestBackend) {
    await sendButton().click();
    await poll(() => findReceived(backend)).toMatchObject([
      { body: expect.stringContaining(text), attachList: [{ fileName: 'plan.txt', size: 10 }] },
    ]);
  }

  it('whose upload was refused can be retried', async () => {
    const { backend, composer } = await startWriting(text);
    await refuseUpload(backend);
    composer.appendAttachment(plan());
    await card().getByText('Upload failed').hover();
    await backend.control.reset({});
    await card().getByRole('button', { name: 'Retry' }).click();
    await expectDelivery(backend);
  });

  it('whose upload was refused makes its tab ask, and comes back after the window is gone', async () => {
    const { backend, composer, close, closeComposeTab } = await startWriting(text);
    await refuseUpload(backend);
    composer.appendAttachment(plan());
    await expect.element(card().getByText('Upload failed')).toBeVisible();
    await autoSaveUntil(() => page.getByText(/^Draft saved/).query());
    closeComposeTab();
    await expect.element(button('Save')).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    close();
    await composer.whenIdle();

    await backend.control.reset({});
    const { tabController, composeTabs } = await renderWindow({ backend });
    tabController.focus(composeTabs()[0]?.key ?? '');
    await expect.element(bodyEditor()).toMatchTextContent(text);
    await expectDelivery(backend);
  });

  it('goes out although the token expires before its upload and before the send', async () => {
    const { backend, composer } = await startWriting(text);
    await backend.control.expireTokens({ email: sampleEmail });
    composer.appendAttachment(plan());
    await poll(() => composer.value.attachments[0]?.status).toBe('SUCCESSFUL');
    await backend.control.expireTokens({ email: sampleEmail });
    await expectDelivery(backend);
  });
});

it.each([
  ['cutConnection', /can't be reached/],
  [{ status: 503 }, /reported a problem/],
  ['badGateway', /may have been sent/],
  ['serviceDown', /can't be reached/],
] as const)('a send that fails with %j says why and can be repeated', async (failure, reason) => {
  const { backend, whenClosed } = await startWriting(text);
  if (failure === 'serviceDown') await backend.stopService();
  else await backend.control.failNext({ request: 'MailSendMail', failure, times: 3 });
  await sendButton().click();
  await expect.element(dialog()).toMatchTextContent(reason);
  if (failure === 'serviceDown') await backend.startService();
  await button('OK').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(bodyEditor()).toMatchTextContent(text);
  await sendButton().click();
  await whenClosed();
  expect(await findReceived(backend)).toHaveLength(1);
});

it('a reply whose quoted picture is gone with its mail says so', async () => {
  const { backend, sdk } = await renderWindow();
  const about = 'Portline Weekly: berth times fall for the third month';
  const [newsletter] = await findMails(backend, { about });
  const mailId = newsletter?.mailId ?? '';
  const labels = { t: getI18n().t, useEnglishPrefix: false, formatTime: () => 'Monday' };
  openReplyComposeTab(sdk, { mailId, replyAll: false, ...labels });
  await whenBodyFocused();
  await backend.requestAs(sampleEmail, 'MailOperateMails', {
    mails: JSON.stringify([mailId]),
    op: 'delete_permanent',
  });
  await sendButton().click();
  await expect.element(dialog()).toMatchTextContent('Delete the picture');
});

it('a send whose response was lost is not delivered twice, and ends with the next try', async () => {
  const { backend, whenClosed } = await startWriting(text);
  await backend.control.failNext({ request: 'MailSendMail', failure: 'halfJson' });
  await sendButton().click();
  await button('OK').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await sendButton().click();
  await expect.element(page.getByText('Mail sent')).toBeVisible();
  await whenClosed();
  expect(await findReceived(backend)).toHaveLength(1);
});

describe('closing the tab', () => {
  it('asks nothing and saves nothing for an untouched mail', async () => {
    const { backend, composer, composeTabs, closeComposeTab } = await startWriting('');
    let ticks = 0;
    await autoSaveUntil(() => ++ticks > 2);
    closeComposeTab();
    expect(composeTabs()).toEqual([]);
    await poll(() => composer.isActive).toBe(false);
    expect(await findDrafts(backend)).toEqual([]);
  });

  it('stays open on Escape and on a failed save, and closes after a good one', async () => {
    const { backend, composeTabs, closeComposeTab, whenClosed } = await startWriting(text);
    closeComposeTab();
    await expect.element(button('Save')).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog()).not.toBeInTheDocument();

    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    closeComposeTab();
    await button('Save').click();
    await expect.element(page.getByText(/couldn't be saved to the server/)).toBeVisible();
    await expect.element(dialog()).not.toBeInTheDocument();
    expect(composeTabs()).toHaveLength(1);

    closeComposeTab();
    await button('Save').click();
    await whenClosed();
    expect(await isOnServer(backend)).toBe(true);
  });

  it('takes no words that the save would miss, and goes on after a failed one', async () => {
    const { backend, composeTabs, closeComposeTab } = await startWriting(text);
    await backend.control.hold({ request: 'MailSaveMail' });
    closeComposeTab();
    await button('Save').click();
    await expect.element(composePage()).toHaveAttribute('aria-busy', 'true');
    await expect.element(dialog()).not.toBeInTheDocument();
    await userEvent.keyboard('too late');
    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    await backend.control.release({ request: 'MailSaveMail' });
    await expect.element(composePage()).toHaveAttribute('aria-busy', 'false');
    expect(composeTabs()).toHaveLength(1);
    await whenBodyFocused();
    await userEvent.keyboard(' goes on');
    await expect.element(bodyEditor()).toMatchTextContent(`${text} goes on`);
  });

  it("keeps nothing after Don't save, on the service or on the computer", async () => {
    const { sdk, backend, composer, closeComposeTab } = await startWriting(text);
    const failure = { request: 'MailSaveMail', failure: 'cutConnection', times: 100 } as const;
    await backend.control.failNext(failure);
    await autoSaveUntil(isShownAsLocal);
    const backups = sdk.mailSDK.getLocalDraftListReactiveModel();
    await poll(() => backups.value.drafts.length).toBe(1);
    closeComposeTab();
    await button("Don't save").click();
    await poll(() => composer.isActive).toBe(false);
    await poll(() => backups.value.drafts).toEqual([]);
    await composer.whenIdle();
    expect(await findDrafts(backend)).toEqual([]);
  });

  it('saves when there is no chance to ask', async () => {
    const { backend, tabController, composeTabs } = await startWriting(text);
    tabController.remove(composeTabs()[0]?.key ?? '', { force: true });
    await poll(() => isOnServer(backend)).toBe(true);
  });

  it('leaves a detached composer alive, with its text', async () => {
    const { backend, composer, tabController, composeTabs } = await startWriting(text);
    await detachComposerFromTab(composer, () => true);
    expect(composer.value.mailData.body.content).toContain(text);
    tabController.remove(composeTabs()[0]?.key ?? '', { force: true });
    await poll(() => isOnServer(backend)).toBe(true);
    expect(composer.isActive).toBe(true);
  });
});

it('makes the host ask before quitting while changes are unsaved or the mail is being sent', async () => {
  const { backend, whenClosed } = await startWriting(text);
  const getCount = () => backend.callsOf('currentWindow.setUnsavedDraftCount').at(-1)?.[0];
  const getUnfinished = () => backend.callsOf('currentWindow.setUnfinishedWork').at(-1)?.[0];
  await poll(getCount).toBe(1);
  await autoSaveUntil(() => getCount() === 0);
  expect(await isOnServer(backend)).toBe(true);

  await backend.control.hold({ request: 'MailSendMail' });
  await sendButton().click();
  await poll(getUnfinished).toContain("hasn't been sent yet");
  // The question says nothing else about the same mail.
  expect(getCount()).toBe(0);
  await backend.control.release({ request: 'MailSendMail' });
  await whenClosed();
  await poll(getUnfinished).toBe('');
});

it('backs up an untouched forward as attachment, whose draft lacks its subject, before quitting', async () => {
  const { sdk, backend, rerender } = await renderFeature(null);
  const mail = { email: sampleEmail, from: jonas, subject };
  const ids = [await backend.control.receiveMail(mail)];
  const composer = sdk.mailSDK.createFowardAsAttachmentComposeRM({ type: 'mail', ids });
  rerender(<CompactComposePage composer={composer} onClose={() => undefined} />);
  await poll(() => composer.value.mailData.subject).toBe(subject);
  backend.emit('currentWindow', 'beforeQuit');
  await poll(() => backend.callsOf('currentWindow.readyToQuit')).toHaveLength(1);
  const backups = unwrap(await (await sdk.deps.getDraftStorage()).list());
  expect(backups).toMatchObject([{ sendMailData: { subject } }]);
});

it('asks before a logout, and offers a backup in the list of local drafts', async () => {
  function Actions() {
    const { onLogoutAccount } = useAccountManagement().accountActions;
    const { show, ctxHolder } = useLocalDraftListModal();
    return (
      <>
        <button type="button" onClick={() => onLogoutAccount(sampleEmail)}>
          Sign out
        </button>
        <button type="button" onClick={show}>
          Drafts on this computer
        </button>
        {ctxHolder}
      </>
    );
  }
  const { sdk, backend, rerender, tabController } = await renderFeature(null);
  // Otherwise the compose saves itself after some seconds, and there is nothing to ask about.
  await backend.control.failNext({ request: 'MailSaveMail', failure: 'cutConnection', times: 99 });
  const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject });
  rerender(
    <div style={{ height: 500 }}>
      <Actions />
      <CompactComposePage composer={composer} onClose={() => undefined} />
    </div>,
  );
  await whenBodyFocused();
  await userEvent.keyboard(text);
  await button('Sign out').click();
  await expect.element(dialog()).toMatchTextContent("changes that aren't saved");
  await button('Cancel').click();

  rerender(<Actions />);
  await button('Drafts on this computer').click();
  await page.getByRole('button', { name: new RegExp(subject) }).click();
  const opened = tabController.tabInfos.at(-1);
  expect(opened).toMatchObject({ props: { composer: { composeKey: composer.composeId } } });
  expect(composer.value.mailData.body.content).toContain(text);
});

it('opens what any account was writing in a popup window when the application ended', async () => {
  const accounts = [sampleEmail, jonas.email];
  const { runtime, backend, close } = await renderWindow({ accounts });
  const { mailSDK } = unwrap(await runtime.accounts.getAccountCoreSdk(jonas.email));
  const composer = mailSDK.createComposeNewMailRM({ subject });
  unwrap(await composer.init());
  await composer.backUpAtOnce(`<p>${text}</p>`);
  close();

  const { composeTabs } = await renderWindow({ backend, accounts });
  await poll(composeTabs).toMatchObject([{ props: { accountId: jonas.email } }]);
  await button('Drafts on this computer').click();
  await dialog()
    .getByRole('button', { name: new RegExp(`${subject}.*${jonas.email}`) })
    .click();
  await expect.element(bodyEditor()).toMatchTextContent(text);
  expect(composeTabs()).toHaveLength(1);
});

it('offers no editor for a draft that has gone', async () => {
  const { sdk, whenClosed } = await renderWindow();
  openComposeTabFromDraft(sdk, 'no-such-draft');
  await expect.element(page.getByText(/may have been sent or deleted/)).toBeVisible();
  await expect.element(bodyEditor()).not.toBeInTheDocument();
  await expect.element(button('Retry')).not.toBeInTheDocument();
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click();
  await whenClosed();
});

it('brings an open draft to the front, also after the tab that first saved it has closed', async () => {
  const { sdk, backend, composer, composeTabs, closeComposeTab, tabController } =
    await startWriting(text);
  await autoSaveUntil(() => page.getByText(/^Draft saved/).query());
  const draftMailId = (await findDrafts(backend))[0]?.mailId ?? '';
  openComposeTabFromDraft(sdk, draftMailId);
  expect(composeTabs()).toMatchObject([{ key: `compose:${composer.composeId}` }]);

  closeComposeTab();
  openComposeTabFromDraft(sdk, draftMailId);
  openComposeTabV2({ composer: sdk.mailSDK.createComposeNewMailRM() });
  openComposeTabFromDraft(sdk, draftMailId);
  expect(composeTabs()).toHaveLength(2);
  expect(tabController.focusedTabKey).toBe(composeTabs()[0]?.key);
});
