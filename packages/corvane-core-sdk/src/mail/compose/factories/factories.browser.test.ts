import {
  colleagueEmail,
  connectPageSdk,
  initialized,
  sampleEmail,
  setUpCompose,
  unwrap,
} from 'corvane-testing/browser';
import { removePrefixList } from 'corvane-utils';
import { expect, it } from 'vitest';
import { SystemFolderIds } from '../../constants/index.ts';
import { toForwardedAttachment } from '../attachments/storedAttachments.ts';

const { draft: drafts, inbox, sentitems: sent } = SystemFolderIds;
const jonas = { email: colleagueEmail, name: 'Jonas Adeyemi' };
const mei = { email: 'mei.tanaka@northmere.example', name: 'Mei Tanaka' };
const clara = { email: sampleEmail, name: 'Clara Whitfield' };
const labels = {
  from: 'From: ',
  to: 'To: ',
  cc: 'Cc: ',
  sendTime: 'Sent: ',
  subject: 'Subject: ',
  noSubject: '',
  replyPrefix: 'Re: ',
  forwardPrefix: 'Fwd: ',
  confidentialPlaceholder: '[confidential]',
  removePrefixList,
  formatTime: () => 'noon',
  describeMeeting: () => [],
};

/** Has Jonas send Clara a mail with an attachment and an inline image. */
async function receiveOriginal(fields: object = {}) {
  const test = await setUpCompose();
  const { backend } = test;
  const { accessToken } = await backend.control.signIn({ email: colleagueEmail });
  const startup = await fetch(
    `${backend.serviceUrl}/corvane/getStartupInfo?accessToken=${accessToken}`,
  );
  const token = /"attachToken":"([^"]+)"/.exec(await startup.text())?.[1];
  const upload = async (body: string) => {
    const url = `${backend.serviceUrl}/attachment/uploadex?e=${colleagueEmail}&s=${token}`;
    return new URLSearchParams(await (await fetch(url, { method: 'POST', body })).text()).get('l');
  };
  const mailJsonData = JSON.stringify({
    from: jonas,
    to: [clara],
    cc: [mei],
    subject: 'RE: Tide table',
    ...fields,
    body: `<p>High at six</p><img src="/attachment/downloadex?t=2&amp;n=a.png&amp;f=${await upload('pixels')}">`,
    attachList: [{ fileName: 'tides.txt', tempUrl: await upload('6:00') }],
  });
  await backend.requestAs(colleagueEmail, 'MailSendMail', { mailJsonData });
  const [original] = await test.findMails(inbox, 'Tide table');
  return { ...test, original, mailId: original?.mailId ?? '' };
}

it.each([false, true])('replies to all (the service fails: %s)', async (isFailing) => {
  const { mailSDK, backend, mailId, findMails, readAttachments } = await receiveOriginal();
  if (isFailing)
    await backend.control.failNext({
      request: 'MailGetReplyAllReceipients',
      failure: { status: 503 },
    });
  const replyOptions = { replyAll: true, withAttachments: true };
  const initialBody = { content: 'Thanks <3', html: false };
  const reply = await initialized(
    mailSDK.createComposeReplyRM({
      replyMailId: mailId,
      replyLabels: labels,
      replyOptions,
      initialBody,
    }),
  );

  expect(reply.value.mailData).toMatchObject({
    subject: 'Re: Tide table',
    toRecipients: [jonas],
    ccRecipients: [mei],
    from: clara,
  });
  expect(reply.value.mailData.body.content).toMatch(
    /Thanks &lt;3.*Best,.*From: Jonas.*High at six/,
  );
  expect(reply.value.senderOptions.map(({ type }) => type)).toEqual([
    'default',
    'alias',
    'mailBehalf',
  ]);
  expect(reply.getRepliedMailDetail()?.mailId).toBe(mailId);
  unwrap(await reply.send());
  const [received] = await findMails(inbox, 'Re: Tide table', colleagueEmail);
  expect(await readAttachments(received)).toEqual([['tides.txt', '6:00']]);
  expect(await findMails(inbox, 'RE: Tide table')).toMatchObject([{ status: 2 }]);
});

it('keeps the attachment and the inline image of a forward through reopening and further saves', async () => {
  const { mailSDK, backend, mailId, findMails, readAttachments } = await receiveOriginal();
  const forward = await initialized(mailSDK.createComposeForwardRM(mailId, labels));
  const { draftMailId } = unwrap(await forward.saveDraft());
  forward.dispose();

  const reopened = await initialized(mailSDK.createComposeDraftMailRM(draftMailId));
  expect(reopened.getSendMailOption()).toEqual({ type: 'FORWARD_MAIL', forwardMailId: mailId });
  expect(mailSDK.getDraftSessionService().findUuidByDraftMailId(draftMailId)).toBe(
    reopened.composeId,
  );
  reopened.setTo([jonas]);
  unwrap(await reopened.saveDraft());
  unwrap(await reopened.saveDraft());
  unwrap(await reopened.send());

  const [received] = await findMails(inbox, 'Fwd: Tide table', colleagueEmail);
  expect(await readAttachments(received)).toEqual([['tides.txt', '6:00']]);
  const src = new DOMParser()
    .parseFromString(received?.body ?? '', 'text/html')
    .images[0]?.getAttribute('src');
  const { accessToken } = await backend.control.signIn({ email: colleagueEmail });
  expect(await (await fetch(`${backend.serviceUrl}${src}&accessToken=${accessToken}`)).text()).toBe(
    'pixels',
  );
  expect(await findMails(drafts, 'Tide table')).toEqual([]);
});

it('forwards the mail on the screen without loading it again', async () => {
  const { mailSDK, backend, mailId, original } = await receiveOriginal();
  const shown = mailSDK.getMailDetailRM({ mailId, stableMimeId: original?.id });
  await expect.poll(() => shown.value.detail?.body).toContain('High at six');
  await backend.control.failNext({ request: 'MailLoadMail', failure: { status: 503 }, times: 9 });
  const forward = await initialized(mailSDK.createComposeForwardRM(mailId, labels));
  expect(forward.value.mailData.body.content).toContain('High at six');
});

it('quotes nothing that only a password has shown', async () => {
  const { mailSDK, findMails } = await setUpCompose();
  const [locked] = await findMails(inbox, 'Confidential: salary review, second round');
  const mailId = locked?.mailId ?? '';
  const shown = mailSDK.getMailDetailRM({ mailId });
  unwrap(await shown.decodeByPassword({ context: 'salary-review-2', password: 'quayside' }));
  await expect.poll(() => shown.value.detail?.body).toContain('second round starts');
  const forward = await initialized(mailSDK.createComposeForwardRM(mailId, labels));
  expect(forward.value.mailData.body.content).toContain('[confidential]');
  expect(forward.value.mailData.body.content).not.toContain('second round starts');
});

it('protects a confidential mail from being forwarded or quoted', async () => {
  const { mailSDK, mailId } = await receiveOriginal({
    confidentiality: { operationForbidden: true },
  });
  const reply = (withAttachments: boolean) =>
    mailSDK.createComposeReplyRM({
      replyMailId: mailId,
      replyLabels: labels,
      replyOptions: { withAttachments },
    });
  expect((await mailSDK.createComposeForwardRM(mailId, labels).init()).value).toMatchObject({
    code: 'MAIL_COMPOSE_CANNOT_FORWARD_OPERATION_FORBIDDEN_CONFIDENTIAL_MAIL',
  });
  expect((await reply(true).init()).value).toMatchObject({
    code: 'MAIL_COMPOSE_CANNOT_REPLY_WITH_ATTACHMENT_ON_CONFIDENTIAL_MAIL',
  });
  const { content } = (await initialized(reply(false))).value.mailData.body;
  expect(content).toContain('[confidential]');
  expect(content).not.toContain('High at six');
});

it('starts encrypted when it takes over the text of an S/MIME mail', async () => {
  const encrypted = { signatureEnabled: true, encryptEnabled: true };
  const { mailSDK, mailId } = await receiveOriginal({ smimeConfig: encrypted });
  const composers = [
    mailSDK.createComposeReplyRM({ replyMailId: mailId, replyLabels: labels }),
    mailSDK.createComposeForwardRM(mailId, labels),
    mailSDK.createSendAgainComposeReactiveModel({ fromMailId: mailId }),
  ];
  for (const composer of composers) {
    expect((await initialized(composer)).value.mailData.smimeChoice).toEqual(encrypted);
  }
});

it('quotes spam without anything that would load from the web', async () => {
  const { mailSDK, backend } = await setUpCompose();
  const mailId = await backend.control.receiveMail({
    email: sampleEmail,
    from: mei,
    subject: 'You won',
    folderId: SystemFolderIds.spam,
    body: '<body background="https://x.example/a" link="red"><p>Win <a href="https://x.example/">here</a>',
  });
  const reply = await initialized(
    mailSDK.createComposeReplyRM({ replyMailId: mailId, replyLabels: labels }),
  );
  const { content } = reply.value.mailData.body;
  expect(content.match(/https:[^"&]+/g)).toEqual(['https://x.example/']);
});

it('forwards a password-protected mail without its password box, and with its files', async () => {
  const { mailSDK, mailId } = await receiveOriginal({
    confidentiality: { operationForbidden: false, password: 'quay' },
  });
  const forward = await initialized(mailSDK.createComposeForwardRM(mailId, labels));
  const { content } = forward.value.mailData.body;
  expect(content).toContain('[confidential]');
  expect(content).not.toContain('bodyLoadConfidentialMail');
  expect(forward.value.attachments).toHaveLength(1);
  unwrap(await forward.saveDraft());
});

it('leaves no draft of a forward as attachment that is closed unused, at once or later', async () => {
  const { mailSDK, mailId, findMails, backend } = await receiveOriginal();
  const countDrafts = async () => (await findMails(drafts, '')).length;
  const draftsBefore = await countDrafts();
  const forward = () => mailSDK.createFowardAsAttachmentComposeRM({ type: 'mail', ids: [mailId] });

  const unused = await initialized(forward());
  expect(await countDrafts()).toBe(draftsBefore + 1);
  unused.dispose();
  await expect.poll(countDrafts).toBe(draftsBefore);

  await backend.control.hold({ request: 'MailForwardMail' });
  const closedAtOnce = forward();
  const start = closedAtOnce.init();
  await expect.poll(async () => (await backend.control.countRequests({})).MailForwardMail).toBe(2);
  closedAtOnce.dispose();
  await backend.control.release({ request: 'MailForwardMail' });
  await start;
  await expect.poll(async () => (await backend.control.countRequests({})).MailOperateMails).toBe(2);
  await expect.poll(countDrafts).toBe(draftsBefore);

  const edited = await initialized(forward());
  edited.setSubject('Wrapped');
  unwrap(await edited.saveDraft());
  edited.dispose();
  await edited.whenEnded();
  expect(await findMails(drafts, 'Wrapped')).toHaveLength(1);
});

it.each([
  ['mail', 'badGateway'],
  ['session', 'badGateway'],
  ['mail', 'gatewayTimeout'],
  ['mail', 'cutConnection'],
] as const)(
  'forwards a %s as attachment from a single draft despite a %s',
  async (type, failure) => {
    const { mailSDK, original, findMails, backend } = await receiveOriginal();
    const draftsBefore = (await findMails(drafts, '')).length;
    const target = { type, ids: [original?.[`${type}Id`] ?? ''] };
    await backend.control.failNext({ request: 'MailForwardMail', failure });
    let forward = mailSDK.createFowardAsAttachmentComposeRM(target);
    const start = await forward.init();
    expect(start.isOk()).toBe(failure === 'badGateway');
    // Another device forwards another mail.
    const [other] = await findMails(inbox, 'berth times');
    const mails = JSON.stringify([other?.mailId]);
    await backend.requestAs(sampleEmail, 'MailForwardMail', { mails });
    if (start.isErr())
      forward = await initialized(mailSDK.createFowardAsAttachmentComposeRM(target));
    expect(forward.value.attachments).toMatchObject([{ filename: 'RE_ Tide table.eml' }]);
    expect(await findMails(drafts, '')).toHaveLength(draftsBefore + 2);
  },
);

it('keeps the sender of a draft while the permitted senders can’t be loaded', async () => {
  const { mailSDK, backend } = await setUpCompose();
  const compose = await initialized(mailSDK.createComposeNewMailRM());
  compose.setFrom(mei);
  const { draftMailId } = unwrap(await compose.saveDraft());
  compose.dispose();

  const failure = 'cutConnection';
  await backend.control.failNext({ request: 'SettingGeneralGetSenders', failure, times: 50 });
  const { sdk } = await connectPageSdk();
  const reopened = await initialized(sdk.mailSDK.createComposeDraftMailRM(draftMailId));
  expect(reopened.value.mailData.from).toEqual(mei);
});

it('starts new mail from stored mail and attachments', async () => {
  const { mailSDK, mailId, original, findMails } = await receiveOriginal();
  const toAll = await initialized(mailSDK.createSendAllComposeRM(mailId));
  expect(toAll.value.mailData).toMatchObject({
    toRecipients: [clara],
    ccRecipients: [mei],
    subject: '',
  });
  const attachments = original?.attachList?.map(toForwardedAttachment) ?? [];
  const withFiles = await initialized(mailSDK.createForwardAttachmentsComposeRm(attachments));
  expect(withFiles.value.attachments).toMatchObject([
    { filename: 'tides.txt', status: 'SUCCESSFUL' },
  ]);

  const asEml = await initialized(
    mailSDK.createFowardAsAttachmentComposeRM({ type: 'mail', ids: [mailId] }),
  );
  expect(asEml.value.mailData.subject).toBe('RE: Tide table');
  asEml.setTo([jonas]);
  asEml.setSubject('Wrapped');
  asEml.setFrom(mei);
  unwrap(await asEml.send());
  expect((await findMails(drafts, '')).flatMap(({ attachList }) => attachList)).toEqual([]);
  const [copy] = await findMails(sent, 'Wrapped');
  expect(copy).toMatchObject({
    from: mei,
    sender: clara,
    attachList: [{ fileName: 'RE_ Tide table.eml' }],
  });

  const again = await initialized(
    mailSDK.createSendAgainComposeReactiveModel({ fromMailId: copy?.mailId ?? '' }),
  );
  unwrap(await again.send());
  expect(await findMails(inbox, 'Wrapped', colleagueEmail)).toMatchObject(
    Array(2).fill({ attachList: [{}] }),
  );
  expect(unwrap(await mailSDK.getSendStatus({ mailId: copy?.mailId ?? '' }))).toEqual({
    unreadCount: 1,
    sendStatus: 2,
  });
});

it('loads the signature again when it fails to load', async () => {
  const { mailSDK, backend } = await setUpCompose();
  const failure = { status: 503 };
  await backend.control.failNext({ request: 'SettingGeneralGetSignatureExt', failure });
  const compose = await initialized(mailSDK.createComposeNewMailRM());
  expect(compose.value.mailData.body.content).toContain('Kind regards');
});

it('uses a given body as it is, and does not wait for a slow signature', async () => {
  const { mailSDK, holdNext } = await setUpCompose();
  holdNext('SettingGeneralGetSignatureExt');
  const body = { contentType: 'text', content: '' } as const;
  expect((await initialized(mailSDK.createComposeNewMailRM({ body }))).value.mailData.body).toEqual(
    body,
  );
  const compose = await initialized(mailSDK.createComposeNewMailRM());
  expect(compose.value.mailData.body.content).not.toContain('signature');
});

it('sends a mail merge, whose draft reopens without recipients or sheet', async () => {
  const { mailSDK, findMails } = await setUpCompose();
  const upload = async (csv: string) =>
    unwrap(await mailSDK.mailMergeUploadFile(new File([csv], 'staff.csv'), 'Email', ['Name']));
  expect(await upload('Email\nnot an address')).toMatchObject({
    fileId: undefined,
    columns: [{ name: 'Email', errorValues: ['not an address'] }],
    errors: [expect.any(String)],
    warnings: [expect.stringContaining('Name')],
  });
  const { fileId = '' } = await upload(`Email,Name\n${jonas.email},Jonas\n${mei.email},Mei`);
  const payslip = await mailSDK.mailMergeUploadAttachment(
    new File(['x'], 'jonas.pdf'),
    sampleEmail,
  );
  expect(unwrap(payslip)).toMatchObject({ fileName: 'jonas.pdf', size: 1 });

  const merge = await initialized(mailSDK.createComposeMailMergeRM(fileId));
  merge.setTo([jonas]);
  merge.setSubject(`Rota for \${Name}`);
  const { draftMailId } = unwrap(await merge.saveDraft());
  const reopened = await initialized(mailSDK.createComposeMailMergeDraftRM(draftMailId));
  expect([reopened.getMailMergeFileId(), reopened.value.mailData.toRecipients]).toEqual(['', []]);
  reopened.setMailMergeFileId(fileId);
  unwrap(await reopened.send());
  expect(await findMails(inbox, 'Rota', mei.email)).toMatchObject([{ subject: 'Rota for Mei' }]);
});
