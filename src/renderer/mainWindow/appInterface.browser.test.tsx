import { err, ok, serializeResult } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail, unwrap } from 'corvane-testing/browser';
import {
  type RenderFeatureOptions,
  renderFeature,
  renderMainWindow,
} from 'corvane-testing/feature';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { MailActionMessage } from '#common/bridge/app.ts';
import { useAccountAppApi, useApp, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import type { ComposeTabProps } from '#web/modules/compose/index.ts';
import { useAppContextApi } from '#web/modules/shell/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';

const accounts = [sampleEmail, colleagueEmail];
const sharedEmail = 'mei.tanaka@northmere.example';

async function renderHookInTab<T>(useValue: () => T, options?: RenderFeatureOptions) {
  const values: T[] = [];
  function Probe() {
    values.push(useValue());
    return null;
  }
  const rendered = await renderFeature(<Probe />, options);
  return { ...rendered, value: values.at(-1) as T };
}

const getComposeTabs = ({ tabInfos }: TabController) =>
  tabInfos
    .filter(({ moduleType }) => moduleType === 'compose')
    .map(({ props }) => props as ComposeTabProps);

async function readNewCompose(tabController: TabController) {
  const { composer } = await vi.waitUntil(() => getComposeTabs(tabController)[0]);
  unwrap(await composer.init());
  return composer.value;
}

describe('the application interface', () => {
  it("acts on the account of the tab that it's used in", async () => {
    const { value, backend, tabController, history } = await renderHookInTab(
      () => ({ app: useApp(), email: useUserSetting('email') }),
      {
        accounts,
        tabProps: { accountId: colleagueEmail },
        bridge: { 'accountManager.logoutAccount': () => serializeResult(ok()) },
      },
    );
    const { mail, settings } = value.app;
    expect(value.email).toBe(colleagueEmail);
    const from = { name: 'Ann', email: 'ann@hollin.example' };
    const mailId = await backend.control.receiveMail({
      email: colleagueEmail,
      from,
      subject: 'Only for Jonas',
    });

    mail.showMailDetail({ type: 'mail', mailId });
    expect(history.location.pathname).toContain(`/mail-detail/mail/@${colleagueEmail}/`);

    await Promise.all([1, 2].map(() => mail.replyMail({ mailId, replyAll: false })));
    expect(getComposeTabs(tabController)).toMatchObject([{ accountId: colleagueEmail }]);
    expect((await readNewCompose(tabController)).mailData).toMatchObject({
      subject: 'Re: Only for Jonas',
      from: { email: colleagueEmail },
      toRecipients: [from],
    });

    await mail.viewMailSource({ mailId });
    await mail.viewMailSource({ mailId });
    const link = {
      accountId: colleagueEmail,
      singletonKey: `mail-view-source-${mailId}`,
      initialUrl: expect.stringMatching(/^https?:/),
    };
    expect(backend.callsOf('app.openLinkInApp')).toMatchObject([[link], [link]]);

    settings.logout?.();
    await expect
      .poll(() => backend.callsOf('accountManager.logoutAccount'))
      .toEqual([[colleagueEmail]]);
  });

  it('shows one error and opens nothing for an account that is not available', async () => {
    const { value, tabController } = await renderHookInTab(() =>
      useAccountAppApi('gone@x.example'),
    );
    await value?.mail.startCompose?.({});
    await expect.element(page.getByText(/error code/)).toBeVisible();
    expect(getComposeTabs(tabController)).toEqual([]);
  });

  it("says when a mail can't be printed", async () => {
    const { value, backend } = await renderHookInTab(useApp);
    const failure = err({ code: 'NO_WINDOW', reason: 'No display' });
    backend.handle('printMail.open', () => serializeResult(failure));
    await value.mail.printMail?.({ mailId: '2_1' });
    await expect.element(page.getByText("Couldn't print (error code: NO_WINDOW)")).toBeVisible();
  });

  it('on the web, gives another account its own printing and shares the rest', async () => {
    const { value, backend, sdk } = await renderHookInTab(
      () => useAppContextApi({ openSettingWithErrorMessage: () => undefined }),
      { accounts },
    );
    const own = value.getAppApi();
    const other = value.getAppApi(colleagueEmail);
    expect(value.getAppApi(sampleEmail)).toBe(own);
    expect(other.mail.replyMail).toBe(own.mail.replyMail);

    // The colleague's policy is still loading.
    await other.mail.printMail?.({ mailId: '2_1' });
    await expect
      .poll(() => sdk.globalConfigSDK.getAccessPolicyRM().value.mailPrint)
      .toBe('allowed');
    await own.mail.printMail?.({ mailId: '2_2' });
    const { apiOrigin } = sdk.accountEndpoint;
    expect(backend.callsOf('app.openLinkInApp')).toEqual([
      [
        {
          accountId: sampleEmail,
          title: 'Print',
          url: `${apiOrigin}/corvane/internalLinks/printMail?id=2_2&charset=`,
        },
      ],
    ]);

    await own.quarantine?.openQuarantine?.('a@b.example');
    expect(backend.callsOf('shell.openInBrowser')).toEqual([
      [
        `${apiOrigin}/corvane/internalLinks/redirectToApp?appUrl=%2Fquarantine&lang=en#/user/a%40b.example`,
      ],
    ]);
  });
});

describe("the main process's requests", () => {
  const person = (name: string) => ({ name, email: `${name}@x.example` });
  const message: MailActionMessage = {
    mailId: '',
    subject: 'FW: Re: Plan',
    from: person('ann'),
    toRecipients: [person('bob')],
    ccRecipients: [{ email: 'cy@x.example' }],
    body: {
      bodyHtml:
        '<p>Plan</p><img src="cid:logo" onerror="steal()"><img src="/pier.png"><script>steal()</script>',
    },
    inlineResources: [
      { cid: 'logo', contentType: 'image/png', data: new Uint8Array([0, 200, 255]) },
    ],
    attachments: [{ name: 'plan.txt', data: new Uint8Array([65]) }],
  };

  it('opens a mailto link that waited for the page, with its HTML cleaned', async () => {
    const ready = Promise.withResolvers<void>();
    const opening = renderMainWindow({
      bridge: { 'homepageLoad.ready': () => ready.resolve() },
    });
    await ready.promise;
    const { backend, tabController } = await opening;
    const body = { contentType: 'html', content: '<script>steal()</script>' };
    backend.emit('app', 'composeMail', { to: [person('ann')], subject: 'R&D', body });

    const { mailData } = await readNewCompose(tabController);
    expect(mailData).toMatchObject({ subject: 'R&D', toRecipients: [person('ann')] });
    expect(mailData.body.content).not.toContain('steal');
    await expect.element(page.getByRole('tab', { name: 'R&D', selected: true })).toBeVisible();
    expect(backend.callsOf('currentWindow.show')).toHaveLength(1);
  });

  it.each([
    ['replyMail', 'TO2TO', 'Re: Re: Plan', ['ann'], []],
    ['replyAllMail', 'TO2TO', 'Re: Re: Plan', ['ann', 'bob'], ['cy']],
    ['replyAllMail', 'TO2CC', 'Re: Re: Plan', ['ann'], ['bob', 'cy']],
    ['forwardMail', 'TO2TO', 'Fw: Re: Plan', [], []],
  ] as const)(
    'builds %s (%s) from a mail file, without its scripts',
    async (event, replyAllMode, subject, to, cc) => {
      const { backend, tabController, sdk } = await renderMainWindow();
      unwrap(await sdk.settingsSDK.settingsV2.update({ replyAllMode }));
      backend.emit('app', event, message);

      const { mailData, attachments } = await readNewCompose(tabController);
      const names = (recipients: { email: string }[]) =>
        recipients.map(({ email }) => email.split('@')[0]);
      expect([
        mailData.subject,
        names(mailData.toRecipients),
        names(mailData.ccRecipients),
      ]).toEqual([subject, to, cc]);
      expect(mailData.body.content).toContain('src="data:image/png;base64,AMj/"');
      expect(mailData.body.content).toContain(`src="${sdk.accountEndpoint.apiOrigin}/pier.png"`);
      expect(mailData.body.content).not.toContain('steal');
      expect(attachments).toHaveLength(event === 'forwardMail' ? 1 : 0);
    },
  );

  it.each([
    ['the user', sampleEmail, {}, 'bob@x.example'],
    ['a shared mailbox', sharedEmail, {}, sharedEmail],
    [
      "a web form in the user's name",
      sampleEmail,
      { toRecipients: [{ email: sampleEmail }], replyTo: [person('customer')] },
      'customer@x.example',
    ],
  ])('replies to a mail file from %s as to a stored mail', async (_, author, fields, to) => {
    const { backend, tabController } = await renderMainWindow();
    const from = { name: '', email: author };
    backend.emit('app', 'replyMail', { ...message, from, replyTo: [from], ...fields });
    const { toRecipients } = (await readNewCompose(tabController)).mailData;
    expect(toRecipients.map(({ email }) => email)).toEqual([to]);
  });

  it('quotes a mail whose remote content was blocked without it', async () => {
    const { backend, tabController } = await renderMainWindow();
    const remote = 'https://tracker.example/a.png';
    const bodyHtml = `<style>p { background: image-set("${remote}" 1x) }</style>
      <p>Plan <a href="https://link.example">here</a></p><img src="cid:logo"><img src="${remote}" alt="Chart">
      <table background="${remote}" style="color: red; background: \\75rl(${remote})"><td>a</table>
      <video poster="${remote}"></video><img srcset="${remote} 2x"><svg><image href="${remote}"/>
      <rect mask="url(${remote})" fill="u\\72l(//tracker.example/a)"/></svg>
      <p style="--a: u\\72l(${remote}); background: var(--a)">b</p>`;
    const mail = { ...message, body: { bodyHtml }, blocksRemoteContent: true };
    backend.emit('app', 'replyMail', mail);
    const { content } = (await readNewCompose(tabController)).mailData.body;
    expect(content).not.toContain('tracker');
    for (const kept of ['data:image/png', 'alt="Chart"', 'https://link.example', 'color: red']) {
      expect(content).toContain(kept);
    }
  });

  it('shows the mail of a notification and the event of a reminder', async () => {
    const { backend, history } = await renderMainWindow({ accounts });
    const from = person('ann');
    const mailId = await backend.control.receiveMail({
      email: colleagueEmail,
      from,
      subject: 'Quay 4',
    });
    backend.emit('app', 'showMailDetail', { mailId, accountId: colleagueEmail });
    await expect.element(page.getByRole('tab', { name: 'Quay 4', selected: true })).toBeVisible();

    backend.emit('notification', 'calendarNotificationBodyClicked', {
      eventId: '7',
      accountId: 'b',
    });
    expect(history.location).toMatchObject({
      pathname: '/calendar',
      search: '?eventId=7&accountId=b',
    });
    await expect.poll(() => backend.callsOf('currentWindow.show')).toHaveLength(2);
  });
});

describe('the user agent', () => {
  it.each([
    ['OK', { isConfirmed: true, isDismissed: false }],
    ['Cancel', { isConfirmed: false, isDismissed: false }],
    ['Escape', { isConfirmed: false, isDismissed: true }],
  ])('tells a confirmation closed with %s apart', async (choice, expected) => {
    const { value } = await renderHookInTab(useUserAgent);
    const result = value.confirm({ title: 'Sure?', content: '' });
    await expect.element(page.getByRole('button', { name: 'OK' })).toHaveFocus();
    if (choice === 'Escape') await userEvent.keyboard('{Escape}');
    else await page.getByRole('button', { name: choice }).click();
    expect(await result).toEqual(expected);
  });

  it('completes links before the main process opens them', async () => {
    const { value, backend, sdk } = await renderHookInTab(useUserAgent);
    value.openLinkExternal({ url: '//hollin.example/a' });
    value.openLinkInApp({ accountId: sampleEmail, url: '/help', title: 'Help' });
    expect(backend.callsOf('shell.openInBrowser')).toEqual([['https://hollin.example/a']]);
    expect(backend.callsOf('app.openLinkInApp')).toEqual([
      [{ accountId: sampleEmail, url: `${sdk.accountEndpoint.apiOrigin}/help`, title: 'Help' }],
    ]);
  });

  it('downloads through the main process, except what the page already holds', async () => {
    const { value, backend } = await renderHookInTab(useUserAgent);
    const onSuccess = vi.fn();
    const download = (result: unknown, url = 'https://x.example/1') => {
      backend.handle('downloadFile.downloadAttachment', () => result);
      return value.downloadFile(sampleEmail, url, 'R&D <1>.pdf', onSuccess);
    };
    const fail = (code: string) => serializeResult(err({ code, reason: code }));

    await download(fail('ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE'));
    await download(fail('IO_DISK_FULL'));
    await expect
      .element(page.getByText("Couldn't download “R&D <1>.pdf” (error code: IO_DISK_FULL)"))
      .toBeVisible();
    expect(page.getByText(/Couldn't download/).all()).toHaveLength(1);
    await download(fail('DOWNLOAD_FILE_REQUEST_ERROR'));
    await expect.element(page.getByText(/the mail service can't be reached/)).toBeVisible();

    const result = Promise.withResolvers();
    const slow = download(result.promise);
    const [, , , downloadId] = backend.callsOf('downloadFile.downloadAttachment').at(-1) ?? [];
    backend.emit('downloadFile', 'started', { downloadId, filename: 'R&D (2).pdf' });
    await expect.element(page.getByText(/^Saving “R&D \(2\)\.pdf”…/)).toBeVisible();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await expect.poll(() => backend.callsOf('downloadFile.cancel')).toEqual([[downloadId]]);
    result.resolve(serializeResult(ok({ filename: 'R&D (2).pdf', downloadedFilePath: '/saved' })));
    await slow;
    await expect.element(page.getByText('Saved “R&D (2).pdf”')).toBeVisible();

    const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
    onTestFinished(() => click.mockRestore());
    await download(undefined, 'BLOB:https://x.example/1');
    expect(click.mock.contexts).toMatchObject([{ download: 'R&D <1>.pdf' }]);
    expect(backend.callsOf('downloadFile.downloadAttachment')).toHaveLength(4);
    expect(onSuccess.mock.calls).toEqual([[{ filePath: '/saved' }]]);
  });
});
