/*
 * Drives the compose models of a page SDK against a controllable backend, and checks that a mail
 * goes out as often as the user meant, whatever is lost, late or repeated. The outcome is read
 * from the places that would show an error: the recipient's inbox, the drafts folder and the local
 * backups. Failures and interceptors are armed before the call that is to meet them, because they
 * apply to the next matching requests. Tests about an editor that dies share one helper, which
 * leaves a send hanging and reopens the mail from its backup on a second page. The remaining tests
 * keep one page and lose responses, hold requests or open one draft twice.
 */
import { err, GlobalErrCode } from 'corvane-err-utils';
import {
  colleagueEmail,
  connectPageSdk,
  initialized,
  setUpCompose,
  unwrap,
  uploadsOf,
} from 'corvane-testing/browser';
import { expect, it, vi } from 'vitest';
import { SystemFolderIds } from '../constants/index.ts';
import type { ComposeMailRmV2 } from './ComposeMailRmV2.ts';

/**
 * Handed back by interceptors in place of a real response. The request then never reaches the
 * service, so the client learns nothing about whether the mail has left.
 */
const lost = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'lost' });

/**
 * Seeds 1 to 60 each give a repeatable series of draws. The seed is part of the subject, which is
 * also the assertion message, so a failing run names the seed to try again.
 */
const seeds = Array.from({ length: 60 }, (_, index) => index + 1);

it('never makes two drafts, sends twice or leaves a draft, whatever the timing', async () => {
  const { sdk, mailSDK, findMails, readAttachments, listBackups } = await setUpCompose();
  const { requestClient } = sdk.deps;
  const request = requestClient.request;
  // The request wrapper below is installed once but reads these three variables on each call.
  // Every seed therefore has to reassign them before its compose is created.
  let random = createRandom(0);
  let subject = '';
  let draftCounts: number[] = [];
  const pause = () => new Promise((resolve) => setTimeout(resolve, random() * 12));

  // Requests and responses arrive late, and a fifth of them fail before they reach the service.
  requestClient.request = async (key, parameters) => {
    if (key !== 'MailSaveMail' && key !== 'MailSendMail') return request(key, parameters);
    await pause();
    // Returns before the real request, so nothing arrives. A timeout doesn't tell the client that,
    // and it has to treat the mail as one that may have left.
    if (random() < 0.2) return err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'injected' });
    // Without the key the service can't merge repeats, so the client's own ordering is under test.
    const mail = JSON.parse('mailJsonData' in parameters ? `${parameters.mailJsonData}` : '');
    // `JSON.stringify` drops properties that are `undefined`, so the payload goes out with no
    // `composeKey` at all.
    const mailJsonData = JSON.stringify({ ...mail, composeKey: undefined });
    const response = await request(key, { ...parameters, mailJsonData });
    // Counted as soon as the service has answered and before the client hears of it. A second
    // draft that a later save or send would tidy away still shows up here.
    draftCounts.push((await findMails(SystemFolderIds.draft, subject)).length);
    await pause();
    return response;
  };

  for (const seed of seeds) {
    random = createRandom(seed);
    subject = `Timing <${seed}>`;
    draftCounts = [];
    const to = [{ email: colleagueEmail, name: '' }];
    const compose = await initialized(mailSDK.createComposeNewMailRM({ to, subject }));
    const running: Promise<unknown>[] = [];
    // The promise is collected, not awaited, so that saves overlap with edits, uploads and sends.
    const autoSave = () => running.push(compose.saveDraft({ ignoreUnreadyAttachments: true }));
    // The content of each file equals its name, which is why the attachments can later be compared
    // with pairs such as `['3.txt', '3.txt']`.
    const attach = (step: number) =>
      compose.appendAttachment(new File([`${step}.txt`], `${step}.txt`));
    // Entries that appear twice are drawn twice as often: with eight entries, saving automatically
    // and attaching have a chance of 2 in 8 each. A draw of 0.5 gives index 4, the save that
    // doesn't ignore unready attachments.
    const actions = [
      autoSave,
      autoSave,
      attach,
      attach,
      () => running.push(compose.saveDraft()),
      (step: number) => compose.setBodyContent(`step ${step}`),
      () => compose.removeAttachment(compose.value.attachments[0]?.id ?? ''),
      () => running.push(compose.send(), compose.send()),
    ];
    for (let step = 0; step < 10; step++) {
      const action = actions[Math.floor(random() * actions.length)];
      // Index 6 is the removal, which is skipped while there is nothing to remove. The check goes
      // by position, so an entry added before the removal must move this index too.
      if (action !== actions[6] || compose.value.attachments.length > 0) action?.(step);
      // About four steps in ten follow the previous one without a pause, so they meet a request
      // that has barely started.
      if (random() < 0.6) await pause();
    }
    await uploadsOf(compose);
    // A send can fail by injection, so it is repeated until one succeeds. The save queued right
    // behind it checks that no draft is written once the mail has gone.
    while (!compose.isComplete) {
      const sending = compose.send();
      autoSave();
      await Promise.all([sending, ...running]);
    }
    await Promise.all(running);

    const received = await findMails(SystemFolderIds.inbox, subject, colleagueEmail);
    // The highest count over the whole run matters, not the last: `[1, 1, 0]` passes, while `[1,
    // 2, 0]` fails although no draft is left in the end.
    expect(Math.max(...draftCounts), subject).toBeLessThanOrEqual(1);
    expect(
      received.map(({ body }) => body),
      subject,
    ).toEqual([compose.value.mailData.body.content]);
    // Compares names, contents and order with what the compose still shows, so a file that was
    // removed before the send must not arrive.
    expect(await readAttachments(received[0]), subject).toEqual(
      compose.value.attachments.map(({ filename }) => [filename, filename]),
    );
    expect(await findMails(SystemFolderIds.draft, subject), subject).toEqual([]);
    expect(await listBackups(), subject).toEqual([]);
  }
});

it('saves and recalls a mail although responses lack its id', async () => {
  const { mailSDK, backend, findMails } = await setUpCompose();
  const to = [{ email: colleagueEmail, name: '' }];
  const compose = await initialized(mailSDK.createComposeNewMailRM({ to, subject: 'Berth 4' }));
  // The service does its work and only the answer is empty, as the draft found below shows. The
  // client has to find the id in another way.
  const failure = 'emptyResponse';
  await backend.control.failNext({ request: 'MailSaveMail', failure });
  unwrap(await compose.saveDraft());
  expect(await findMails(SystemFolderIds.draft, 'Berth 4')).toHaveLength(1);

  // The long delay keeps the mail held while the recall runs.
  const { recall } = unwrap(await compose.sendWithRecall({ delayMs: 60_000 }));
  await backend.control.failNext({ request: 'CancelDelaySendMail', failure });
  const { draftMailId } = unwrap(await recall());
  const drafts = await findMails(SystemFolderIds.draft, 'Berth 4');
  // Comparing the whole list checks two things: the recall reports the id that the service really
  // uses, and it leaves no second draft.
  expect(drafts.map(({ mailId }) => mailId)).toEqual([draftMailId]);
});

it('recognises a mail that left although its response was lost, and sends a changed one again', async () => {
  const { mailSDK, sdk, backend, findMails, listBackups } = await setUpCompose();
  // In both modes the mail arrives and only the response is spoilt. After `halfJson` the send
  // returns an error to the caller, while `badGateway` is repeated within the same send.
  const loseResponse = (failure: 'halfJson' | 'badGateway' = 'halfJson') =>
    backend.control.failNext({ request: 'MailSendMail', failure });
  const readReceived = async (subject: string) =>
    (await findMails(SystemFolderIds.inbox, subject, colleagueEmail)).map(({ body }) => body);
  const compose = (subject: string) => {
    const to = [{ email: colleagueEmail, name: '' }];
    const body = { contentType: 'text', content: 'Berth 4' } as const;
    return initialized(mailSDK.createComposeNewMailRM({ to, subject, body }));
  };

  // The first send arrives unnoticed, so the service refuses the save that follows. The second
  // send finds its content among the recorded attempts and is refused a save as well, which proves
  // that this very mail has left. It reports success and the inbox keeps one copy.
  const same = await compose('Unchanged');
  await loseResponse();
  expect((await same.send()).isErr()).toBe(true);
  expect((await same.saveDraft()).isErr()).toBe(true);
  unwrap(await same.send());
  expect(await readReceived('Unchanged')).toEqual(['Berth 4']);

  const behindGateway = await compose('Behind a gateway');
  await loseResponse('badGateway');
  unwrap(await behindGateway.send());
  expect(await readReceived('Behind a gateway')).toEqual(['Berth 4']);

  // "Berth 4" has left, but the compose now says "Berth 5", which matches no recorded attempt. The
  // first send therefore reports `mail.alreadySent` and renews the key, and the second goes out as
  // a further mail.
  const changed = await compose('Corrected');
  await loseResponse();
  expect((await changed.send()).isErr()).toBe(true);
  changed.setBodyContent('Berth 5');
  expect((await changed.send()).value).toMatchObject({ code: 'mail.alreadySent' });
  unwrap(await changed.send());
  expect((await readReceived('Corrected')).toSorted()).toEqual(['Berth 4', 'Berth 5']);

  const neverArrived = await compose('Corrected offline');
  await loseResponse();
  expect((await neverArrived.send()).isErr()).toBe(true);
  neverArrived.setBodyContent('Berth 6');
  const failure = 'cutConnection';
  // Three failures outlast the repeats within one send, so this one ends in an error. Now two
  // texts, "Berth 4" and "Berth 6", may have left under the same key, and a refusal by the service
  // doesn't say which.
  await backend.control.failNext({ request: 'MailSendMail', failure, times: 3 });
  expect((await neverArrived.send()).isErr()).toBe(true);
  expect((await neverArrived.send()).value).toMatchObject({ code: 'mail.alreadySent' });
  unwrap(await neverArrived.send());
  expect((await readReceived('Corrected offline')).toSorted()).toEqual(['Berth 4', 'Berth 6']);

  // "Berth 4" is cut off and never arrives. The successful save of "Berth 7" proves that, since
  // the service saves no mail that has left, so the old attempt is forgotten. When the response to
  // "Berth 7" is lost, the repeat can be matched without doubt and succeeds at once.
  const savedBetween = await compose('Saved in between');
  await backend.control.failNext({ request: 'MailSendMail', failure, times: 3 });
  expect((await savedBetween.send()).isErr()).toBe(true);
  savedBetween.setBodyContent('Berth 7');
  unwrap(await savedBetween.saveDraft());
  const [draft] = await findMails(SystemFolderIds.draft, 'Saved in between');
  const onDraftUpdate = vi.fn();
  sdk.deps.globalEventBus.subscribe({ MailDraftUpdate: onDraftUpdate });
  await loseResponse('badGateway');
  unwrap(await savedBetween.send());
  // The success is worked out from a refusal here, yet listeners must still hear that the draft is
  // gone.
  expect(onDraftUpdate).toHaveBeenCalledWith({ removedDraftMailId: draft?.mailId });
  expect(await readReceived('Saved in between')).toEqual(['Berth 7']);
  expect(await listBackups()).toEqual([]);
});

/** A mail whose editor ends in mid-send, and what the next start makes of its backup. */
async function setUpSuddenEnd() {
  const page = await setUpCompose();
  const to = [{ email: colleagueEmail, name: '' }];
  const subject = 'Quay wall';

  return {
    ...page,
    // Waits for the upload but doesn't save, so each test decides whether the service has a draft
    // before the send.
    async write(body = '<div>Berth 4</div>') {
      const content = { contentType: 'html', content: body } as const;
      const compose = await initialized(
        page.mailSDK.createComposeNewMailRM({ to, subject, body: content }),
      );
      compose.appendAttachment(new File(['plan'], 'plan.txt'));
      await uploadsOf(compose);
      return compose;
    },
    /** Resolves when the request is on its way, with or without having arrived. */
    async endWhileSending(
      compose: ComposeMailRmV2,
      { arrives, delayMs }: { arrives: boolean; delayMs?: number },
    ) {
      // The old compose stays stuck in its send for good, and so does its queue. After this call,
      // don't await a save, a send or `whenIdle` on it; go on with the model that `restart`
      // returns.
      const isUnderWay = Promise.withResolvers<void>();
      page.interceptNext('MailSendMail', async (send) => {
        // The signal comes after the service has handled the mail, so a restart can't overtake it.
        if (arrives) unwrap(await send());
        isUnderWay.resolve();
        return new Promise(() => undefined);
      });
      // Not awaited, because the intercepted request never settles.
      void (delayMs ? compose.sendWithRecall({ delayMs }) : compose.send());
      await isUnderWay.promise;
    },
    async restart(compose: ComposeMailRmV2, { isOffline = false } = {}) {
      const restarted = await connectPageSdk();
      // Has to be in place before the mail opens, since opening saves it to ask the service
      // whether it has left. Only that one save is lost; later requests go through.
      if (isOffline) restarted.interceptNext('MailSaveMail', () => lost);
      const { mailSDK } = restarted.sdk;
      const reopened = await initialized(mailSDK.createLocalDraftComposeRM(compose.composeKey));
      // A mail recognised as sent has nothing left to upload. Otherwise the files come back from
      // the backup and have to settle first.
      if (!reopened.wasSentBefore) await uploadsOf(reopened);
      return reopened;
    },
    // Reduces a mail to one line of text: a body of `<div>Berth 4</div>` with its file becomes
    // `Berth 4,plan.txt`.
    readReceived: async () =>
      (await page.findMails(SystemFolderIds.inbox, subject, colleagueEmail)).map(
        ({ body = '', attachList = [] }) =>
          [body.replace(/<[^>]*>/g, ''), ...attachList.map(({ fileName }) => fileName)].join(),
      ),
    readDrafts: () => page.findMails(SystemFolderIds.draft, subject),
  };
}

it.each(
  [true, false].flatMap((isSaved) =>
    [true, false].flatMap((arrives) =>
      [true, false].map((isOffline) => ({ isSaved, arrives, isOffline })),
    ),
  ),
)(
  'sends a mail once whose editor ends in mid-send: %o',
  async ({ isSaved, arrives, isOffline }) => {
    const test = await setUpSuddenEnd();
    const compose = await test.write();
    // A finished save leaves no backup, so in this case the restart depends on the one that the
    // send writes before its request.
    if (isSaved) {
      unwrap(await compose.saveDraft());
      expect(await test.listBackups()).toEqual([]);
    }
    await test.endWhileSending(compose, { arrives });

    const reopened = await test.restart(compose, { isOffline });
    // Two things are needed to recognise the mail on opening: it arrived, and the refusal of the
    // opening save got through. In the other three combinations the mail opens for editing.
    expect(reopened.wasSentBefore).toBe(arrives && !isOffline);
    if (!reopened.wasSentBefore) {
      expect(reopened.value.mailData.body.content).toContain('Berth 4');
      // An editor writes it in its own way.
      reopened.setBodyContent('<p style="margin: 0">Berth&nbsp;4</p>');
      // If the mail had arrived, this repeat must be matched with it despite the rewritten markup
      // and report success without a second copy.
      unwrap(await reopened.send());
    }
    // The rewritten body arrives with `&nbsp;` if the first send didn't, hence the replacement
    // before comparing.
    expect((await test.readReceived()).map((text) => text.replace('&nbsp;', ' '))).toEqual([
      'Berth 4,plan.txt',
    ]);
    expect(await test.readDrafts()).toEqual([]);
    expect(await test.listBackups()).toEqual([]);
  },
);

it('tells of the version that had left when a restored mail was changed, and sends the new one', async () => {
  const test = await setUpSuddenEnd();
  // Only the link target changes below, while the visible text stays "Plan". A comparison by text
  // alone would take both versions for the same mail.
  const compose = await test.write('<a href="https://northmere.example/4">Plan</a>');
  await test.endWhileSending(compose, { arrives: true });
  const reopened = await test.restart(compose, { isOffline: true });
  reopened.setBodyContent('<a href="https://northmere.example/5">Plan</a>');
  expect((await reopened.send()).value).toMatchObject({ code: 'mail.alreadySent' });

  // The next start must not take this version for the one that has left.
  await reopened.backUpAtOnce();
  // The backup carries the renewed key along with the text, so the new page asks about this
  // version and not about the one that left.
  const again = await test.restart(reopened);
  expect(again.wasSentBefore).toBe(false);
  unwrap(await again.send());
  expect(await test.readReceived()).toHaveLength(2);
});

it('keeps the backup of words that a save lacks, as they were typed while it waited', async () => {
  const { mailSDK, backend, listBackups } = await setUpCompose();
  const compose = await initialized(mailSDK.createComposeNewMailRM({ subject: 'Quay wall' }));
  const request = 'MailSaveMail';
  await backend.control.hold({ request });
  compose.setBodyContent('Berth');
  const running = compose.saveDraft();
  // Waits until the first save is on its way with "Berth". Otherwise it could read the later text
  // and the test would prove nothing.
  await expect.poll(async () => (await backend.control.countRequests({}))[request]).toBe(1);
  compose.setBodyContent('Berth 4');
  const waiting = compose.saveDraft();
  // Passes words that are in the editor but not yet in the compose. It doesn't queue behind the
  // held save, or this line would never finish.
  await compose.backUpAtOnce('Berth 4 is free');
  await backend.control.release({ request });
  unwrap(await running);
  unwrap(await waiting);
  const body = { content: 'Berth 4 is free' };
  // Both saves succeed, but the first carried "Berth" and the second "Berth 4". The backup is the
  // only place with the full sentence and has to outlive them.
  expect(await listBackups()).toMatchObject([{ sendMailData: { body } }]);

  compose.setBodyContent(body.content);
  unwrap(await compose.saveDraft());
  expect(await listBackups()).toEqual([]);
});

it('doesn’t take a mail for sent that was refused, or saved since', async () => {
  const test = await setUpSuddenEnd();
  const refused = await test.write();
  refused.setTo([]);
  expect((await refused.send()).value).toMatchObject({ code: 'mail.noRecipients' });
  // A refusal for want of recipients is a definite answer, so no attempt is kept that could later
  // pass for a sent mail.
  expect(await test.listBackups()).toMatchObject([{ sendAttempts: [] }]);
  unwrap(await refused.saveDraft());

  const compose = await test.write();
  await test.endWhileSending(compose, { arrives: false });
  // The opening save succeeds, which shows that the first send never arrived, and its attempt is
  // dropped. The repeat after the bad gateway can then only mean "Berth 5".
  const reopened = await test.restart(compose);
  reopened.setBodyContent('Berth 5');
  await test.backend.control.failNext({ request: 'MailSendMail', failure: 'badGateway' });
  unwrap(await reopened.send());
  expect(await test.readReceived()).toEqual(['Berth 5,plan.txt']);
});

it.each([true, false])(
  'compares the files of a mail with those that were sent before they have uploaded (new one: %s)',
  async (hasNewFile) => {
    const test = await setUpSuddenEnd();
    const { control } = test.backend;
    const refuseUploads = () =>
      control.failNext({ request: '/attachment/uploadex', failure: { status: 500 }, times: 9 });
    const compose = await test.write();
    await test.endWhileSending(compose, { arrives: true });
    // Here the restored `plan.txt` itself fails to upload, and the mail must still count as
    // unchanged. In the other case a second file fails, which makes the mail a different one.
    if (!hasNewFile) await refuseUploads();
    const offline = await test.restart(compose, { isOffline: true });
    if (hasNewFile) {
      await refuseUploads();
      offline.appendAttachment(new File(['forgotten'], 'forgotten.txt'));
      await uploadsOf(offline);
    }
    await offline.backUpAtOnce();

    const reopened = await test.restart(offline);
    expect(reopened.wasSentBefore).toBe(!hasNewFile);
    expect(reopened.value.attachments.map(({ filename }) => filename)).toEqual(
      hasNewFile ? ['plan.txt', 'forgotten.txt'] : [],
    );
  },
);

it.each([true, false])(
  'can end a mail that the service doesn’t save since it has left (changed: %s)',
  async (isChanged) => {
    const test = await setUpSuddenEnd();
    const compose = await test.write();
    await test.endWhileSending(compose, { arrives: true });
    const reopened = await test.restart(compose, { isOffline: true });
    // Nothing has been refused yet, because the opening save was lost. The model can't claim that
    // the mail has left.
    expect(reopened.finishIfSent()).toBe(false);
    if (isChanged) reopened.setBodyContent('Berth 5');
    expect((await reopened.saveDraft()).value).toMatchObject({ code: 'mail.alreadySent' });
    // An unchanged mail is finished, as the recipient has all of it. "Berth 5" exists only here,
    // so that compose stays active and keeps its backup.
    expect(reopened.finishIfSent()).toBe(!isChanged);
    expect(reopened.isActive).toBe(isChanged);
    // `finishIfSent` starts the removal of the backup without waiting for it, so the list is read
    // only once the queue is empty.
    await reopened.whenIdle();
    expect(await test.listBackups()).toHaveLength(isChanged ? 1 : 0);
  },
);

it('leaves a mail that closes before it has opened to the list of local drafts', async () => {
  const test = await setUpSuddenEnd();
  const compose = await test.write();
  await test.endWhileSending(compose, { arrives: false });
  const { sdk, interceptNext } = await connectPageSdk();
  // One promise tells that opening has reached its save, the other holds back the response, so
  // that `dispose` falls exactly between the two.
  const isSaving = Promise.withResolvers<void>();
  const response = Promise.withResolvers<typeof lost>();
  interceptNext('MailSaveMail', () => {
    isSaving.resolve();
    return response.promise;
  });
  const list = sdk.mailSDK.getLocalDraftListReactiveModel();
  await list.loadDrafts();
  expect(list.value.drafts).toEqual([]);
  const reopened = sdk.mailSDK.createLocalDraftComposeRM(compose.composeKey);
  const opening = reopened.init();
  await isSaving.promise;
  reopened.dispose();
  response.resolve(lost);
  await opening;
  await expect.poll(() => list.value.drafts).toMatchObject([{ id: compose.composeKey }]);
});

it('keeps a file that only the service has', async () => {
  const test = await setUpSuddenEnd();
  const compose = await test.write();
  await test.endWhileSending(compose, { arrives: false });
  const storage = await test.sdk.deps.getDraftStorage();
  const backup = unwrap(await storage.get(compose.composeKey));
  // Strips the contents but keeps the other details of each file, so the copy at the service is
  // the only one left.
  const localFiles = backup.localFiles.map(({ content: _, ...file }) => file);
  unwrap(await storage.set({ ...backup, localFiles }));

  const reopened = await test.restart(compose);
  expect(reopened.value.attachments).toMatchObject([{ status: 'SUCCESSFUL' }]);
  unwrap(await reopened.saveDraft());
  unwrap(await reopened.send());
  expect(await test.readReceived()).toEqual(['Berth 4,plan.txt']);
});

it('can recall a delayed mail whose editor ended in mid-send', async () => {
  const test = await setUpSuddenEnd();
  const compose = await test.write();
  // The delay has to outlast the restart, or there would be nothing left to recall.
  await test.endWhileSending(compose, { arrives: true, delayMs: 30_000 });
  const reopened = await test.restart(compose, { isOffline: true });
  // The service already holds this mail. The repeat must still yield a recall that works, not just
  // a report of success.
  const held = unwrap(await reopened.sendWithRecall({ delayMs: 30_000 }));
  expect(unwrap(await held.recall()).draftMailId).toBeTruthy();
  expect(await test.readDrafts()).toHaveLength(1);
  expect(await test.readReceived()).toEqual([]);
});

it('doesn’t open a mail merge again that had left', async () => {
  const test = await setUpSuddenEnd();
  const sheet = new File([`Email\n${colleagueEmail}`], 'staff.csv');
  const { fileId = '' } = unwrap(await test.mailSDK.mailMergeUploadFile(sheet, 'Email', []));
  const merge = await initialized(test.mailSDK.createComposeMailMergeRM(fileId));
  // `readReceived` searches by the subject of the shared helper, so the merge has to use the same
  // one.
  merge.setSubject('Quay wall');
  await test.endWhileSending(merge, { arrives: true });
  expect((await test.restart(merge)).wasSentBefore).toBe(true);
  expect(await test.readReceived()).toHaveLength(1);
});

it('can still recall a delayed mail whose first response was lost', async () => {
  const { mailSDK, backend, findMails } = await setUpCompose();
  const subject = 'Too hasty';
  const to = [{ email: colleagueEmail, name: '' }];
  const composer = await initialized(mailSDK.createComposeNewMailRM({ to, subject }));
  await backend.control.failNext({ request: 'MailSendMail', failure: 'halfJson' });
  expect((await composer.sendWithRecall({ delayMs: 30_000 })).isErr()).toBe(true);
  const held = unwrap(await composer.sendWithRecall({ delayMs: 30_000 }));

  // More often than other requests are repeated.
  const lost = { request: 'CancelDelaySendMail', failure: 'badGateway', times: 4 } as const;
  await backend.control.failNext(lost);
  const recalled = await initialized(mailSDK.createRecalledMailRM(held));
  expect(recalled.value.mailData.subject).toBe(subject);
  expect(await findMails(SystemFolderIds.draft, subject)).toHaveLength(1);
  expect(await findMails(SystemFolderIds.inbox, subject, colleagueEmail)).toEqual([]);
});

it('offers to recall a mail no longer than the service holds it, however late its response', async () => {
  const { mailSDK, backend } = await setUpCompose();
  const to = [{ email: colleagueEmail, name: '' }];
  const composer = await initialized(mailSDK.createComposeNewMailRM({ to, subject: 'Slow' }));
  await backend.control.hold({ request: 'MailSendMail' });
  const sending = composer.sendWithRecall({ delayMs: 30_000 });
  await expect
    .poll(async () => (await backend.control.countRequests({})).MailSendMail)
    .toBeGreaterThan(0);
  // Taken once the request has been seen and before its response is released. A deadline counted
  // from the response would fall after this limit.
  const arrivedAt = Date.now();
  await backend.control.release({ request: 'MailSendMail' });
  const { recallDeadlineTimestamp } = unwrap(await sending);
  expect(recallDeadlineTimestamp).toBeLessThanOrEqual(arrivedAt + 30_000);
});

it('sends a draft that is open on two devices once, and keeps what both have written', async () => {
  const { mailSDK, backend, findMails, listBackups } = await setUpCompose();
  const to = [{ email: colleagueEmail, name: '' }];
  const setBody = async (compose: ComposeMailRmV2, content: string) => {
    compose.setBodyContent(content);
    unwrap(await compose.saveDraft());
  };
  const readBodies = async (...place: Parameters<typeof findMails>) =>
    (await findMails(...place)).map(({ body }) => body).toSorted();
  // Both models stand for one draft at the service, but each knows only its own edits and sends.
  const openTwice = async (subject: string) => {
    const body = { contentType: 'text', content: 'Berth 4' } as const;
    const first = await initialized(mailSDK.createComposeNewMailRM({ to, subject, body }));
    const { draftMailId } = unwrap(await first.saveDraft());
    return [first, await initialized(mailSDK.createComposeDraftMailRM(draftMailId))] as const;
  };
  const { draft, inbox } = SystemFolderIds;

  const [desk, laptop] = await openTwice('Unchanged');
  unwrap(await desk.send());
  // The laptop has sent nothing itself, so the refusal is passed on to the user. Sending again
  // after that is deliberate and gives a second copy.
  expect((await laptop.send()).value).toMatchObject({ code: 'mail.alreadySent' });
  unwrap(await laptop.send());
  expect(await readBodies(inbox, 'Unchanged', colleagueEmail)).toEqual(['Berth 4', 'Berth 4']);

  const [office, home] = await openTwice('Edited');
  await setBody(office, 'Berth 5');
  await setBody(home, 'Berth 6');
  await setBody(office, 'Berth 5a');
  // The two edits have parted, so neither save may overwrite the other and the service ends up
  // with two drafts.
  expect(await readBodies(draft, 'Edited')).toEqual(['Berth 5a', 'Berth 6']);
  expect((await home.send()).value).toMatchObject({ code: 'mail.draftChanged' });
  unwrap(await home.send());
  expect((await office.send()).value).toMatchObject({ code: 'mail.alreadySent' });
  // Sending "Berth 6" must leave the office's draft alone, which goes only when that device sends
  // as well.
  expect(await readBodies(draft, 'Edited')).toEqual(['Berth 5a']);
  unwrap(await office.send());
  expect(await findMails(draft, 'Edited')).toEqual([]);

  const [phone, train] = await openTwice('Finished elsewhere');
  const cut = { request: 'MailSendMail', failure: 'cutConnection', times: 3 } as const;
  await backend.control.failNext(cut);
  expect((await train.send()).isErr()).toBe(true);
  // The draft at the service has the same content, and a backup could later hide what another
  // device made of it.
  expect(await listBackups()).toEqual([]);
  await setBody(phone, 'Berth 4a');
  unwrap(await phone.send());
  // The train's own attempt was cut off, yet the key counts as used because the phone has sent.
  // The recorded attempt alone must not make "Berth 4" pass for sent.
  expect((await train.send()).value).toMatchObject({ code: 'mail.alreadySent' });
  unwrap(await train.send());
  const received = await readBodies(inbox, 'Finished elsewhere', colleagueEmail);
  expect(received).toEqual(['Berth 4', 'Berth 4a']);
  expect(await findMails(draft, 'Finished elsewhere')).toEqual([]);

  const [outdated, newer] = await openTwice('Outdated');
  await setBody(newer, 'Berth 7');
  // Nothing has left in this case. The first send is stopped so that an old text doesn't go out
  // unnoticed in place of "Berth 7".
  expect((await outdated.send()).value).toMatchObject({ code: 'mail.draftChanged' });
  expect(await findMails(inbox, 'Outdated', colleagueEmail)).toEqual([]);
  unwrap(await newer.send());
  expect(await readBodies(inbox, 'Outdated', colleagueEmail)).toEqual(['Berth 7']);
});

it.each([false, true])(
  'sends the files, too, after another device has sent their draft (tried before: %s)',
  async (wasTried) => {
    const { mailSDK, backend, findMails, readAttachments } = await setUpCompose();
    const to = [{ email: colleagueEmail, name: '' }];
    const compose = await initialized(mailSDK.createComposeNewMailRM({ to, subject: 'Plan' }));
    compose.appendAttachment(new File(['the plan'], 'plan.txt'));
    await uploadsOf(compose);
    const { draftMailId } = unwrap(await compose.saveDraft());
    // With an earlier attempt on record, the refusal below could be mistaken for the compose's own
    // success. Both cases must end the same way.
    if (wasTried) {
      const cut = { request: 'MailSendMail', failure: 'cutConnection', times: 3 } as const;
      await backend.control.failNext(cut);
      expect((await compose.send()).isErr()).toBe(true);
    }
    unwrap(await (await initialized(mailSDK.createComposeDraftMailRM(draftMailId))).send());
    expect((await compose.send()).value).toMatchObject({ code: 'mail.alreadySent' });
    // The other send took the files along with the draft, so they have to be uploaded again before
    // this one can go.
    await uploadsOf(compose);
    unwrap(await compose.send());
    const received = await findMails(SystemFolderIds.inbox, 'Plan', colleagueEmail);
    const files = [['plan.txt', 'the plan']];
    expect(await Promise.all(received.map(readAttachments))).toEqual([files, files]);
  },
);

/**
 * Gives the same numbers for the same seed, unlike `Math.random`. Seed 1 starts with state 7920,
 * and the first call makes it 7920 * 48271 = 382306320, which is returned as about 0.178. Results
 * lie strictly between 0 and 1, so scaling one by a list's length and rounding down gives a valid
 * index.
 */
function createRandom(seed: number): () => number {
  let state = seed * 7919 + 1;
  return () => {
    // The product stays below 2^53, so the remainder is exact. The state never becomes 0, from
    // which the series couldn't recover, since the modulus is prime and the small seeds used here
    // start between 1 and it.
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
