/*
 * Drives the compose model in a browser against a test backend and checks the outcome by what is
 * stored: mails found in the server folders and backups found in local storage. The first group
 * covers saving, sending, recalling, body formats and attachments, the second the local backups
 * that bridge failed saves and reloads. Timing is controlled by holding, failing or intercepting a
 * request, and that has to be set up before the action that triggers the request. Tests that
 * depend on finished uploads await uploadsOf first, and a further connectPageSdk call gives a
 * fresh SDK with none of the open models.
 */
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  colleagueEmail,
  connectPageSdk,
  initialized,
  sampleEmail,
  setUpCompose,
  unwrap,
  uploadsOf,
} from 'corvane-testing/browser';
import { getReactiveValueUntil } from 'corvane-utils';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { SystemFolderIds } from '../constants/index.ts';
import { MailAttachmentUploader } from './attachments/MailAttachmentUploader.ts';
import type { MailBackup } from './drafts/backupStorage.ts';

const { draft: drafts, inbox, sentitems: sent } = SystemFolderIds;
const subject = 'Berth plan 2041';
const to = [{ email: colleagueEmail, name: 'Jonas' }];
/**
 * Builds a new File on every call, so a test that makes its own file unreadable doesn't spoil the
 * file of another test.
 */
const plan = () => new File(['the plan'], 'plan.txt');
const uploadPath = '/attachment/uploadex';

/**
 * Gives a test an initialized mail to one colleague, along with the setup helpers. received is a
 * function rather than a result, so every call searches the colleague's inbox again and sees what
 * has arrived by then.
 */
async function startWriting() {
  const test = await setUpCompose();
  const compose = await initialized(test.mailSDK.createComposeNewMailRM({ to, subject }));
  const received = () => test.findMails(inbox, subject, colleagueEmail);
  return { ...test, compose, received };
}

/** Holds the page's uploads back until the returned function is called. */
function holdUploads(): () => void {
  // The body is kept beside its request because send must be called again later with the same
  // argument.
  const held: [XMLHttpRequest, Parameters<XMLHttpRequest['send']>[0]][] = [];
  // The spy sits on the prototype and so catches every XMLHttpRequest the page sends, whatever its
  // address. It has to be a function expression: an arrow function would not receive the request
  // as this.
  const spy = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (
    this: XMLHttpRequest,
    body,
  ) {
    held.push([this, body]);
  });
  // Restores send even when a test drops the returned function. The requests held by then are
  // simply not sent.
  onTestFinished(() => spy.mockRestore());
  return () => {
    // Must come before the loop. With the spy still in place, each replayed send would push
    // another entry onto the array being iterated, and the loop would not end.
    spy.mockRestore();
    for (const [request, body] of held) request.send(body);
  };
}

/** Makes a file unreadable, as a browser does once it has changed on disk. */
function changeOnDisk(file: File): void {
  const unreadable = new Blob();
  unreadable.arrayBuffer = () => Promise.reject(new DOMException('changed', 'NotReadableError'));
  // Replaces slice on this one instance, so the failure reaches code that reads the file in
  // slices. The File object itself stays the same, which lets a test do this after the model has
  // taken the file.
  file.slice = () => unreadable;
}

describe('writing and sending', () => {
  it('lists a file that is still to be attached, until the user does', async () => {
    const { mailSDK, findMails, readAttachments } = await setUpCompose();
    const missingFiles = [{ filename: 'plan.txt', size: 0 }];
    const compose = await initialized(
      mailSDK.createComposeNewMailRM({ to, subject, missingFiles }),
    );
    const files = async () =>
      (await uploadsOf(compose)).map(({ filename, status }) => [filename, status]);
    expect(await files()).toEqual([['plan.txt', 'FAILED']]);
    compose.appendAttachment(plan());
    // Attaching a file of the same name must take the place of the missing entry: the list still
    // has one row, now successful, not a failed and a successful one.
    expect(await files()).toEqual([['plan.txt', 'SUCCESSFUL']]);
    unwrap(await compose.send());
    const [mail] = await findMails(inbox, subject, colleagueEmail);
    expect(await readAttachments(mail)).toEqual([['plan.txt', 'the plan']]);
  });

  it('auto-saves during an upload, then sends one mail with the file and leaves no draft', async () => {
    const { compose, mailSDK, findMails, readAttachments, received, listBackups } =
      await startWriting();
    expect(compose.value.mailData.body.content).toContain('Kind regards');
    expect(compose.hasUnsavedChanges()).toBe(false);
    // The hold has to be in place before the file is appended, or the upload could finish before
    // the save below and the test would no longer cover a save during an upload.
    const releaseUploads = holdUploads();
    compose.appendAttachment(plan());

    // The option lets the save go through without the pending file. Without it, the same save is
    // refused further down with the code for an unfinished upload.
    const { draftMailId } = unwrap(await compose.saveDraft({ ignoreUnreadyAttachments: true }));
    expect(mailSDK.getDraftSessionService().findUuidByDraftMailId(draftMailId)).toBe(
      compose.composeId,
    );
    // The save succeeded, but the draft on the server lacks the file that is still uploading, so
    // the mail must go on counting as unsaved.
    expect(compose.hasUnsavedChanges()).toBe(true);
    const notFinished = { code: 'MAIL_SEND_MAIL_ATTACHMENT_UPLOAD_NOT_FINISHED' };
    expect((await compose.send()).value).toMatchObject(notFinished);
    expect((await compose.saveDraft()).value).toMatchObject(notFinished);

    releaseUploads();
    await uploadsOf(compose);
    unwrap(await compose.saveDraft({ ignoreUnreadyAttachments: true }));
    // Setting the content the model already has must not count as a change, as happens when an
    // editor reports its text without any typing.
    compose.setBodyContent(compose.value.mailData.body.content);
    expect(compose.hasUnsavedChanges()).toBe(false);
    expect(await findMails(drafts, subject)).toMatchObject([
      { attachList: [{ fileName: 'plan.txt' }] },
    ]);

    // One address that can't be delivered must not fail the whole send: the result is a success
    // that names the address, and the colleague still gets the mail.
    const unknown = 'nobody@northmere.example';
    compose.setCc([{ email: unknown, name: '' }]);
    expect(unwrap(await compose.send())).toMatchObject({ failedRecipients: [unknown] });
    const mails = await received();
    // The outer array stands for mails, the next for their attachments, the inner for name and
    // text. The match therefore also proves that exactly one mail arrived, with exactly one file.
    expect(await Promise.all(mails.map(readAttachments))).toEqual([[['plan.txt', 'the plan']]]);
    expect(await findMails(drafts, subject)).toEqual([]);
    expect(await listBackups()).toEqual([]);
    // After a successful send the model refuses edits, and the error names the field that was to
    // be changed.
    expect(compose.setBodyContent('late').value).toMatchObject({ fields: ['bodyContent'] });
  });

  it('keeps an edit made during a save unsaved, and reports an overtaken draft id', async () => {
    const { compose, holdNext } = await startWriting();
    const response = holdNext('MailSaveMail');
    const first = compose.saveDraft({ requireDraftMailId: true });
    // The first save's request has been dealt with but its response is still held. An edit made
    // now can't be part of that save, yet comes before the model learns that the save succeeded.
    await response.handled;
    compose.setSubject('Edited');
    const secondResponse = holdNext('MailSaveMail');
    const second = compose.saveDraft();
    // Released once the second save has been started, so the first save finishes at a time when
    // its draft id is about to be replaced. As its caller demanded an id, it gets an error instead
    // of one that won't last.
    response.release();
    expect((await first).value).toMatchObject({ code: 'MAIL_COMPOSE_DRAFT_SAVE_OVERTAKEN' });
    // The second response is still held. The first save's success must not clear the unsaved
    // state, because the new subject was not in it.
    expect(compose.hasUnsavedChanges()).toBe(true);
    secondResponse.release();
    unwrap(await second);
    expect(compose.hasUnsavedChanges()).toBe(false);
  });

  it('sends without a failed file only when the user has agreed', async () => {
    const { compose, backend, received } = await startWriting();
    // Armed before the file is appended, and limited to the upload path, so the failure hits the
    // upload and not some other request.
    await backend.control.failNext({ request: uploadPath, failure: { status: 500 } });
    compose.appendAttachment(plan());
    await uploadsOf(compose);
    expect(unwrap(compose.checkFileAttachments())).toEqual({ hasFailedFiles: true });
    expect((await compose.send()).value).toMatchObject({
      code: 'MAIL_SEND_MAIL_ATTACHMENT_UPLOAD_FAILED',
    });
    // With the user's agreement the failed file is left out: the mail arrives with an empty
    // attachment list.
    unwrap(await compose.send({ ignoreFailedAttachments: true }));
    expect(await received()).toMatchObject([{ attachList: [] }]);
  });

  it('reopens a draft with a note of the file whose upload never finished', async () => {
    const { compose, mailSDK } = await startWriting();
    // The release function is dropped on purpose, so the upload stays unfinished for the rest of
    // the test.
    holdUploads();
    // The quotes and the non-ASCII characters check that the name survives being noted in the
    // draft. The content "plan" is 4 bytes, which is the size expected after reopening.
    compose.appendAttachment(new File(['plan'], '"泊位".txt'));
    const { draftMailId } = unwrap(await compose.saveDraft({ ignoreUnreadyAttachments: true }));
    // Uses the id from the first save throughout, even after the reopened model has saved again,
    // so an earlier id must still lead to the latest state of the draft.
    const reopen = () => initialized(mailSDK.createComposeDraftMailRM(draftMailId));

    const reopened = await reopen();
    const [file] = reopened.value.attachments;
    expect(file).toMatchObject({ filename: '"泊位".txt', size: 4, status: 'FAILED' });
    // A further save must carry the note along, although the file itself is not there to be
    // attached. It goes only once the entry has been removed and the draft saved again.
    unwrap(await reopened.saveDraft());
    expect((await reopen()).value.attachments).toHaveLength(1);
    reopened.removeAttachment(file?.id ?? '');
    unwrap(await reopened.saveDraft());
    expect((await reopen()).value.attachments).toEqual([]);
  });

  it('turns a recalled mail back into a draft with all its settings', async () => {
    const { compose, mailSDK, received, readAttachments, sent: requests } = await startWriting();
    compose.appendAttachment(plan());
    compose.appendAttachment(new File(['drawings'], 'big.zip'), { forceAsBigAttachment: true });
    compose.setHighPriority(true);
    compose.setRequireReceipt(true);
    compose.setSaveToSendFolder(false);
    compose.setSmimeChoice({ signatureEnabled: true, encryptEnabled: false });
    compose.setFrom({ email: 'operations@northmere.example', name: 'Operations' });
    await uploadsOf(compose);
    const delayed = unwrap(
      await compose.sendWithRecall({ delayMs: 59_500, enableMailTracking: true }),
    );
    // The delay of 59,500 ms is 59.5 seconds, and the request has to carry a whole number of
    // seconds: 60, not 59 or 59.5.
    expect(requests('MailSendMail')[0]?.mailJsonData).toContain('"timeInSeconds":60');
    const { draftMailId } = unwrap(await delayed.recall());
    expect(await received()).toEqual([]);
    // The first response may have got lost.
    expect(unwrap(await delayed.recall())).toEqual({ draftMailId });

    const reopened = await initialized(mailSDK.createComposeDraftMailRM(draftMailId));
    // The expected settings are read from the model that was sent, so the reopened draft is
    // compared with what the sender really had.
    const { from, toRecipients, highPriority, requireReceipt, saveToSendFolder, smimeChoice } =
      compose.value.mailData;
    expect(reopened.value.mailData).toMatchObject({
      smimeChoice,
      from,
      toRecipients,
      highPriority,
      requireReceipt,
      saveToSendFolder,
    });
    // Tracking was given as an option of the send and not set on the model, so it has to come back
    // by way of the recalled draft.
    expect(reopened.getMailTrackingConfig()).toEqual({ mailTrackingEnableValue: '1' });
    unwrap(await reopened.send());
    const [mail] = await received();
    expect(await readAttachments(mail)).toEqual([['plan.txt', 'the plan']]);
    // The big attachment is not among the files that readAttachments returns, so its content is
    // checked by following its download link.
    expect(await (await fetch(mail?.bigAttachList?.[0]?.downloadUrl ?? '')).text()).toBe(
      'drawings',
    );
  });

  it('wraps only an HTML body in the default font', async () => {
    const { compose, sdk, findMails } = await startWriting();
    const savedBody = async () => {
      unwrap(await compose.saveDraft());
      return (await findMails(drafts, subject))[0]?.body;
    };
    // The font name contains double quotes. Inside the style attribute they have to become &quot;,
    // or they would end the attribute early.
    sdk.eventBus.emit('UserSettingUpdate', { editorFont: { color: 'red', family: '"A"' } });
    compose.setBodyContent('<p>a &amp; b</p>');
    expect(await savedBody()).toBe(
      '<div style="color: red;font-family: &quot;A&quot;"><p>a &amp; b</p></div>',
    );
    // The change to text drops the tags and the font wrapper, decodes &amp; to & and ends the
    // paragraph with a line break, so the saved body is "a & b" and a newline.
    compose.setBodyContentType('text');
    expect(await savedBody()).toBe('a & b\n');
  });

  it('keeps the spaces of plain text through a change to HTML and back', async () => {
    const { compose } = await startWriting();
    // Holds the spaces that HTML would normally collapse or drop: at the end of a line, at the
    // start of a line, doubled between words, and after the two dashes.
    const text = '> \n  two  of\n-- \nClara ';
    compose.setBodyContentType('text');
    compose.setBodyContent(text);
    compose.setBodyContentType('html');
    compose.setBodyContentType('text');
    expect(compose.value.mailData.body.content).toBe(text);
  });

  it('keeps the link of a removed attachment out of drafts and plain text, unless it is back', async () => {
    const { mailSDK, findMails } = await setUpCompose();
    const file = { type: 1, filename: 'b', size: 1, downloadUrl: 'https://a.example/b' } as const;
    // The link in the body has the same address as the attachment passed beside it, which ties the
    // two together.
    const content = `<p>Typed</p><p class="__tervix__bigattach"><a href="${file.downloadUrl}">b.zip</a></p>`;
    const compose = await initialized(
      mailSDK.createComposeNewMailRM({
        subject,
        body: { contentType: 'html', content },
        attachments: [file],
      }),
    );
    const savedBody = async () => {
      unwrap(await compose.saveDraft());
      return (await findMails(drafts, subject))[0]?.body;
    };
    // Looks the id up at the time of the call, so the same helper also works after the file has
    // been added back.
    const remove = () => compose.removeAttachment(compose.value.attachments[0]?.id ?? '');
    expect(await savedBody()).toContain('b.zip');
    remove();
    // The s flag lets the dot cross line breaks, so the pattern fails if b.zip turns up anywhere
    // after the typed text, not just on the same line.
    expect(await savedBody()).toMatch(/Typed(?!.*b\.zip)/s);
    compose.appendUploadedAttachments([file]);
    expect(await savedBody()).toContain('b.zip');
    remove();
    compose.setBodyContentType('text');
    expect(compose.value.mailData.body.content).toBe('Typed\n');
  });

  it('names the mail after the next file once the first is removed, unless the user has edited that', async () => {
    const { mailSDK } = await setUpCompose();
    const compose = await initialized(mailSDK.createComposeNewMailRM({}));
    const attach = (name: string) => compose.appendAttachment(new File(['x'], name));
    const remove = (name: string) =>
      compose.removeAttachment(
        compose.value.attachments.find(({ filename }) => filename === name)?.id ?? '',
      );
    const getSubject = () => compose.value.mailData.subject;
    for (const name of ['Salaries.txt', 'Plan.txt', 'Map.txt']) attach(name);
    // The subject came from the first file, so taking away one of the others must leave it alone.
    remove('Map.txt');
    expect(getSubject()).toBe('Salaries.txt');
    remove('Salaries.txt');
    expect(getSubject()).toBe('');

    attach('Tides.txt');
    compose.setSubject('Tides');
    // The user ends up with the very text the file had supplied. It now counts as the user's own,
    // so removing the file must not clear it; comparing subject and file name alone would get this
    // wrong.
    compose.setSubject('Tides.txt');
    remove('Tides.txt');
    expect(getSubject()).toBe('Tides.txt');
  });

  it('names the mail after its first file, and offers the operations of each attachment', async () => {
    const { mailSDK, backend } = await setUpCompose();
    const compose = mailSDK.createComposeNewMailRM({ subject: ' ' });
    // Appended before init, and expected not to be in the list afterwards. Files have to be added
    // once the model is initialized.
    compose.appendAttachment(plan());
    unwrap(await compose.init());
    expect(compose.value.attachments).toEqual([]);
    compose.appendAttachment(plan());
    // The extension is in capitals to check that the refusal doesn't depend on case.
    compose.appendAttachment(new File(['x'], 'tool.EXE'));
    compose.appendUploadedAttachments([
      { type: 1, filename: 'b', size: 1, downloadUrl: 'https://a.example/b' },
    ]);
    const [file, refused, link] = await uploadsOf(compose);
    // The subject passed in was a single space. It counts as blank, so the first file still names
    // the mail.
    expect(compose.value.mailData.subject).toBe('plan.txt');
    expect(refused).toMatchObject({
      status: 'FAILED',
      error: { code: 'ATTACHMENT_UPLOAD_INVALID_EXT' },
    });
    expect(link?.getPreviewMeta).toBeUndefined();
    expect(await link?.getDownloadUrl?.({ internalLinkPathPrefix: '' })).toMatchObject({
      type: 'download_page',
    });
    expect((await file?.getPreviewMeta?.('en'))?.isOk()).toBe(true);

    // No draft has been saved yet, so asking for the file's identity in the draft has to save one
    // first. The second request below must reuse that draft, which the count of one save proves.
    const identity = await file?.resolveDraftAttachmentInfo?.();
    expect(identity?.value).toMatchObject({ objectId: compose.value.draftInfo.draftMailId });
    await compose.value.attachments[0]?.resolveDraftAttachmentInfo?.();
    expect(await backend.control.countRequests({})).toMatchObject({ MailSaveMail: 1 });
    compose.removeAttachment(refused?.id ?? '');
    expect(unwrap(compose.checkFileAttachments())).toEqual({ hasFailedFiles: false });
  });

  it('keeps the key of an encrypted attachment when the draft takes it over', async () => {
    const { sdk } = await setUpCompose();
    // There is no room for a second copy when the file is uploaded again.
    const limits = { disableBigAttachment: true, maxMailAttachmentSize: plan().size };
    const uploader = new MailAttachmentUploader(sdk.deps, limits);
    // Takes the place of both encryption and upload: its send answers with status 200 by itself,
    // and the key it returns is what must not get lost.
    const encryptAttachmentBeforeUpload = async () =>
      ok({ encryptKey: 'key', send: async () => ({ status: 200, text: 'l=cipher' }) });
    uploader.appendAttachment(plan(), { taskId: 'a', encryptAttachmentBeforeUpload });
    await expect.poll(() => uploader.hasPendingTask()).toBe(false);
    // The clientId equals the taskId above, which links the saved copy to the upload. It carries
    // no key, so the key in the resulting payload has to come from the uploader.
    const saved = {
      clientId: 'a',
      attachmentId: '1',
      objectId: 'm',
      objectType: 'mail',
      owner: '',
      fileName: 'plan.txt',
      size: 6,
    };
    // Records what the draft was saved with. Passing it along lets the uploader tell whether the
    // saved copy still matches its current upload; after the encryption changes, the same record
    // is out of date and the copy must be ignored.
    const savedPayloads = uploader.getAttachmentsPayload();
    uploader.updateAttachments([saved], savedPayloads);
    expect(uploader.getAttachmentsPayload()).toMatchObject([
      { type: 0, objectId: 'm', encryptKey: 'key' },
    ]);

    // The draft's copy is not the file that was uploaded again while the draft was being saved.
    uploader.changeEncryption(undefined);
    await expect.poll(() => uploader.hasPendingTask()).toBe(false);
    const [uploadedAgain] = uploader.getAttachmentsPayload();
    uploader.updateAttachments([saved], savedPayloads);
    expect(uploader.getAttachmentsPayload()).toEqual([uploadedAgain]);
    expect(uploadedAgain).not.toHaveProperty('objectId');
  });

  it('neither doubles the draft nor the mail when a response is lost', async () => {
    const { compose, interceptNext, findMails, received } = await startWriting();
    for (const key of ['MailSaveMail', 'MailSendMail'] as const) {
      // Lets the request reach the server and then reports a timeout, so the work is done but the
      // client believes it failed. The retry must therefore not create a second draft or a second
      // mail.
      interceptNext(key, async (send) => {
        await send();
        return err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'lost' });
      });
    }
    expect((await compose.saveDraft()).isErr()).toBe(true);
    unwrap(await compose.saveDraft());
    expect(await findMails(drafts, subject)).toHaveLength(1);
    expect((await compose.send()).isErr()).toBe(true);
    unwrap(await compose.send());
    expect(await received()).toHaveLength(1);
    expect(await findMails(sent, subject)).toHaveLength(1);
  });
});

describe('local backups', () => {
  it('holds the text and the files while the service is down, and survives a reload', async () => {
    const { compose, backend, mailSDK, received, readAttachments, listBackups } =
      await startWriting();
    await backend.stopService();
    const file = plan();
    compose.setBodyContent('<p>Do not lose me</p>');
    compose.appendAttachment(file);
    const save = () => compose.saveDraft({ ignoreUnreadyAttachments: true });
    expect((await save()).isErr()).toBe(true);
    // The first failed save could still read the file. The second can't, and must keep the bytes
    // already in the backup instead of replacing them with an error.
    changeOnDisk(file);
    expect((await save()).isErr()).toBe(true);
    expect(compose.value.localDraftError).toBeUndefined();
    // While the compose is open, asking for its backup returns the same model, so two models don't
    // write to one backup.
    expect(mailSDK.createLocalDraftComposeRM(compose.composeId)).toBe(compose);

    await backend.startService();
    const reloaded = (await connectPageSdk()).sdk.mailSDK;
    const list = reloaded.getLocalDraftListReactiveModel();
    const { drafts: backups } = unwrap(
      await getReactiveValueUntil(list, ({ isLoading }) => !isLoading),
    );
    expect(backups).toMatchObject([{ id: compose.composeId, sendMailData: { subject } }]);

    // The file from the backup is uploaded anew after reopening. Holding that upload shows that a
    // save without the file leaves the backup in place, since the backup is still the one place
    // that has it.
    const releaseUploads = holdUploads();
    const reopened = await initialized(reloaded.createLocalDraftComposeRM(compose.composeId));
    unwrap(await reopened.saveDraft({ ignoreUnreadyAttachments: true }));
    expect(await listBackups()).toHaveLength(1);
    releaseUploads();
    await uploadsOf(reopened);
    unwrap(await reopened.send());
    const [mail] = await received();
    expect(mail?.body).toContain('Do not lose me');
    expect(await readAttachments(mail)).toEqual([['plan.txt', 'the plan']]);
    await expect.poll(() => list.value.drafts).toEqual([]);
  });

  it('is written during a save, and outlives it if it has more', async () => {
    const { mailSDK, backend, listBackups } = await setUpCompose();
    const compose = await initialized(mailSDK.createComposeNewMailRM({ subject: 'Berth 12' }));
    // Returns once the backend has counted the save, with its response still held. The count is a
    // running total, so the second call in this test passes 2.
    const startSave = async (count: number) => {
      await backend.control.hold({ request: 'MailSaveMail' });
      const saving = compose.saveDraft();
      const countSaves = async () => (await backend.control.countRequests({})).MailSaveMail;
      await expect.poll(countSaves).toBe(count);
      // Wrapped, so that the caller doesn't wait for it.
      return { saving };
    };
    compose.setBodyContent('first');
    const first = await startSave(1);
    // This backup has nothing that the running save lacks, so it must disappear when that save
    // succeeds.
    await compose.backUpAtOnce();
    await backend.control.release({ request: 'MailSaveMail' });
    unwrap(await first.saving);
    expect(await listBackups()).toEqual([]);

    const { saving } = await startSave(2);
    compose.setBodyContent('second');
    await compose.backUpAtOnce();
    const body = { content: 'second' };
    expect(await listBackups()).toMatchObject([{ sendMailData: { body } }]);

    await backend.control.release({ request: 'MailSaveMail' });
    const { draftMailId } = unwrap(await saving);
    // The finished save doesn't contain "second", so the backup stays, but it takes on the new
    // draft id and thus remains linked to the draft on the server.
    expect(await listBackups()).toMatchObject([{ sendMailData: { body, draftMailId } }]);
    unwrap(await compose.saveDraft());
    expect(await listBackups()).toEqual([]);
  });

  it('goes when what was typed after the last save has been deleted again', async () => {
    const { compose, listBackups } = await startWriting();
    compose.setBodyContent('Saved');
    unwrap(await compose.saveDraft());
    // The argument is text that the model has not been given through setBodyContent, so it goes
    // into the backup while the model still holds "Saved".
    await compose.backUpAtOnce('Saved, and more');
    expect(await listBackups()).toHaveLength(1);
    compose.setBodyContent('Saved');
    await compose.whenIdle();
    expect(await listBackups()).toEqual([]);
  });

  it('stays for a prompt that only the mail leads back to', async () => {
    const { mailSDK, listBackups } = await setUpCompose();
    const compose = await initialized(mailSDK.createComposeNewMailRM());
    compose.setHasPrompt(true);
    const { content } = compose.value.mailData.body;
    await compose.backUpAtOnce(`${content}typed`);
    // The body is back to where it started, which would normally make the backup needless, as in
    // the test before. The prompt is what must keep it.
    compose.setBodyContent(content);
    compose.dispose();
    await compose.whenEnded();
    expect(await listBackups()).toHaveLength(1);
  });

  it('has what was typed after the last save when the draft is opened after a crash', async () => {
    const { compose, mailSDK, listBackups, findMails } = await startWriting();
    // A stored tab may still name the draft as it was before the latest save.
    const { draftMailId } = unwrap(await compose.saveDraft());
    compose.setBodyContent('<p>Saved again</p>');
    // Saving again gives the draft a new id, so the id kept above is outdated from here on.
    expect(unwrap(await compose.saveDraft()).draftMailId).not.toBe(draftMailId);
    const list = mailSDK.getLocalDraftListReactiveModel();
    unwrap(await getReactiveValueUntil(list, ({ isLoading }) => !isLoading));
    await compose.backUpAtOnce('<p>Typed last</p>');
    // Its editor is still open.
    await list.loadDrafts();
    expect(list.value.drafts).toEqual([]);

    // The new SDK has no editor open for this mail, so it lists the backup that the first one left
    // out.
    const next = (await connectPageSdk()).sdk.mailSDK;
    const left = next.getLocalDraftListReactiveModel();
    const listed = unwrap(await getReactiveValueUntil(left, ({ isLoading }) => !isLoading));
    expect(listed.drafts).toMatchObject([{ id: compose.composeId }]);
    const reopened = await initialized(next.createComposeDraftMailRM(draftMailId));
    expect(reopened.value.mailData.body.content).toContain('Typed last');
    // The reopened draft continues the existing backup under its old key. That is why the next
    // successful save can remove it.
    expect(reopened.composeKey).toBe(compose.composeId);
    unwrap(await reopened.saveDraft());
    expect(await listBackups()).toEqual([]);
    expect(await findMails(drafts, subject)).toMatchObject([
      { body: expect.stringContaining('Typed last') },
    ]);
  });

  it('leaves a recalled mail that nobody edits to the service', async () => {
    const { mailSDK, listBackups, findMails } = await setUpCompose();
    const sent = await initialized(mailSDK.createComposeNewMailRM({ to, subject }));
    const held = unwrap(await sent.sendWithRecall({ delayMs: 30_000 }));
    sent.dispose();
    await initialized(mailSDK.createRecalledMailRM(held));
    // Waits for the backup to appear before waiting for it to go. Checking for an empty list alone
    // could pass before anything had been written.
    await expect.poll(listBackups).toHaveLength(1);
    await expect.poll(listBackups).toEqual([]);
    const [draft] = await findMails(drafts, subject);
    const next = (await connectPageSdk()).sdk.mailSDK;
    const reopened = await initialized(next.createComposeDraftMailRM(draft?.mailId ?? ''));
    expect(reopened.hasUnsavedChanges()).toBe(false);
  });

  it('has a draft wait for a window that closes, but not for one of another account', async () => {
    const { compose, mailSDK, interceptNext } = await startWriting();
    const { draftMailId } = unwrap(await compose.saveDraft());
    // The promise doesn't settle, so the first model stays in the middle of loading. The
    // interception covers just the next load, which is why that model has to start before the
    // others.
    interceptNext('MailLoadMail', () => new Promise(() => undefined));
    const closing = mailSDK.createComposeDraftMailRM(draftMailId);
    void closing.init();
    closing.startClosing();
    const waiting = mailSDK.createComposeDraftMailRM(draftMailId);
    void waiting.init();
    const other = (await connectPageSdk()).sdk.mailSDK;
    await initialized(other.createComposeDraftMailRM(draftMailId));
    // Checked after the other SDK has opened the same draft, which shows that the waiting model is
    // held up by the closing one and not by a slow load.
    expect(waiting.value.isDefaultContentReady).toBe(false);
    closing.dispose();
    await initialized(waiting);
  });

  it('keeps the server copy of a file that changed on disk, and shows a lost one as failed', async () => {
    const { compose, backend, mailSDK, received, readAttachments, findMails, listBackups } =
      await startWriting();
    // The first file will be in a saved draft, the second will be uploaded after the last
    // successful save. Only the first can be recovered from the server once neither can be read
    // from disk.
    const [saved, unsaved] = [plan(), new File(['x'], 'unsaved.txt')];
    compose.appendAttachment(saved);
    compose.appendAttachment(new File(['drawings'], 'big.zip'), { forceAsBigAttachment: true });
    await uploadsOf(compose);
    unwrap(await compose.saveDraft());
    compose.appendAttachment(unsaved);
    await uploadsOf(compose);
    [saved, unsaved].forEach(changeOnDisk);
    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    // Not awaited, so the model is disposed of while the save is still under way and the backup
    // has to be completed regardless.
    void compose.saveDraft();
    compose.dispose();

    const reopened = await initialized(mailSDK.createLocalDraftComposeRM(compose.composeId));
    // The big attachment is not among the local files, while the unreadable one is still listed so
    // that it can be shown as failed.
    expect((await listBackups())[0]?.localFiles.map(({ filename }) => filename)).toEqual([
      'plan.txt',
      'unsaved.txt',
    ]);
    expect((await uploadsOf(reopened)).map(({ filename, status }) => [filename, status])).toEqual([
      ['plan.txt', 'SUCCESSFUL'],
      ['big.zip', 'SUCCESSFUL'],
      ['unsaved.txt', 'FAILED'],
    ]);
    unwrap(await reopened.send({ ignoreFailedAttachments: true }));
    expect(await readAttachments((await received())[0])).toEqual([['plan.txt', 'the plan']]);
    expect(await findMails(drafts, subject)).toEqual([]);
  });

  it('holds the text when the files do not fit on the disk', async () => {
    const { compose, backend, sdk, listBackups } = await startWriting();
    const storage = await sdk.deps.getDraftStorage();
    // Taken before the spy replaces it, as calling storage.set inside the mock would call the mock
    // again.
    const { set } = storage;
    const hasBytes = ({ localFiles }: MailBackup) => localFiles.some(({ content }) => content);
    // Refuses just those backups that contain file bytes. The text can be stored only if the
    // backup is written again without them, leaving the file listed with an error.
    vi.spyOn(storage, 'set').mockImplementation(async (item) =>
      hasBytes(item) ? err({ code: 'full', reason: 'The disk is full.' }) : set(item),
    );
    compose.appendAttachment(plan());
    compose.setBodyContent('Do not lose me');
    await uploadsOf(compose);
    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    await compose.saveDraft();
    expect(await listBackups()).toMatchObject([
      {
        sendMailData: { body: { content: expect.stringContaining('Do not lose me') } },
        localFiles: [
          { filename: 'plan.txt', error: { code: 'ATTACHMENT_LOCAL_FILE_READ_FAILED' } },
        ],
      },
    ]);
  });

  it('holds the text while the drive of an attached file doesn’t respond', async () => {
    const { compose, listBackups } = await startWriting();
    const file = plan();
    compose.appendAttachment(file);
    await uploadsOf(compose);
    // Neither resolves nor rejects, unlike a file that has changed on disk. The backup must finish
    // without waiting for the read.
    const never = new Promise<ArrayBuffer>(() => undefined);
    vi.spyOn(file, 'slice').mockReturnValue(
      Object.assign(new Blob(), { arrayBuffer: () => never }),
    );
    compose.setBodyContent('Do not lose me');
    await compose.backUpAtOnce();
    expect(await listBackups()).toMatchObject([
      { sendMailData: { body: { content: expect.stringContaining('Do not lose me') } } },
    ]);
  });

  it('goes once the draft is saved, although a refused file is still listed', async () => {
    const { compose, backend, listBackups } = await startWriting();
    compose.appendAttachment(new File(['x'], 'tool.EXE'));
    await uploadsOf(compose);
    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    await compose.saveDraft();
    expect(await listBackups()).toHaveLength(1);
    // A refused file doesn't block a save, whereas an unfinished upload does. Nor may it keep the
    // backup, or that would stay for as long as the file is listed.
    unwrap(await compose.saveDraft());
    expect(await listBackups()).toEqual([]);
  });

  it('reopens a mail merge as one, with its options', async () => {
    const { backend, mailSDK } = await startWriting();
    const merge = await initialized(mailSDK.createComposeMailMergeRM('sheet-1'));
    // With the save failing, the backup is what the merge and its tracking option have to be
    // restored from.
    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    await merge.saveDraft({ enableMailTracking: true });
    merge.dispose();

    const reopened = await initialized(mailSDK.createLocalDraftComposeRM(merge.composeId));
    expect(reopened.getMailMergeFileId()).toBe('');
    expect(reopened.getMailTrackingConfig()).toEqual({ mailTrackingEnableValue: '1' });
  });

  it('never stores the password of a confidential mail, and never sends without it', async () => {
    const {
      compose,
      backend,
      mailSDK,
      listBackups,
      sent: requests,
      received,
    } = await startWriting();
    const config = { operationForbidden: true, password: 'harbour-secret' };
    compose.setConfidentialMailConfig(config);
    compose.setBodyContent('Only for you');
    await backend.control.failNext({ request: 'MailSaveMail', failure: { status: 503 } });
    await compose.saveDraft();
    // Searches the stored backups and the save requests together, so the password may appear in
    // neither, not even in the request that failed.
    expect(JSON.stringify([await listBackups(), requests('MailSaveMail')])).not.toContain(
      config.password,
    );
    compose.dispose();

    const reopened = await initialized(mailSDK.createLocalDraftComposeRM(compose.composeId));
    // The backup lacks the password, so sending has to fail until the user has entered it again,
    // rather than go out unprotected.
    expect((await reopened.send()).isErr()).toBe(true);
    reopened.setConfidentialMailConfig(config);
    unwrap(await reopened.send());
    const [mail] = await received();
    // The mail itself must not show the text. The colleague gets it through a separate request
    // that takes the identity from the mail together with the password.
    expect(mail?.body).not.toContain('Only for you');
    const h = String(mail?.clientExtraInfo['x-tervix-confidentiality-identity']);
    const opened = await backend.requestAs(colleagueEmail, 'MailLoadConfidentialMail', {
      h,
      c: config.password,
    });
    expect(opened.data).toMatchObject({ body: 'Only for you', from: { email: sampleEmail } });
  });
});
