/*
 * Runs whole exports against a mail service under the control of the test, and checks the tasks
 * and files they leave. setUp provides an account, a temporary directory and helpers. A typical
 * test receives mail, arranges a failure through control, starts the export and waits for a
 * status. Tests that meet long retry delays call hurry after setUp, and those with a pause
 * continue it through resume. The first test also needs the readpst program.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { type FileHandle, mkdir, open, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { deserializeResult } from 'corvane-err-utils';
import {
  type CoreApiMail,
  type CoreApiRecipient,
  CoreApiRequestClient,
} from 'corvane-incremental-sync';
import { RpcMailOperation } from 'corvane-interface';
import { toPerson } from 'corvane-spec';
import { listMail, startSyncedAccount, unwrap } from 'corvane-testing/node';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { MailExportRequest, MailExportTaskStatus } from '#common/bridge/mailExport.ts';
import { parseDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { LoginExpiredError } from '../accountInstance/index.ts';
import { createPstAttachmentHandler } from '../pstMailbox/index.ts';
import { makeTemporaryRoot, startPstMailboxes } from '../pstMailbox/testing/startPstMailboxes.ts';
import { createExportClient } from './testing/createExportClient.ts';

async function setUp({ mails }: { mails?: number } = {}) {
  const directory = await makeTemporaryRoot();
  const account = await startSyncedAccount({ mails });
  // The account has to outlive this function, so it is disposed of when the test finishes and not
  // when setUp returns.
  onTestFinished(() => account[Symbol.asyncDispose]());
  const { email, service } = account;
  service.control.fillFolders({ email, groups: 1, foldersPerGroup: 1 });
  const { folders = [] } = unwrap(
    await new CoreApiRequestClient(account.instance.coreApiHttpClient).requestFolders({
      syncKey: '',
    }),
  );
  const folderId = folders.find(({ name }) => name === 'Folder 1.1')?.folderId ?? '';
  // Builds a client on every call from the runtime of that moment, so the helpers can still be
  // used after restartClient.
  const client = () => createExportClient(account.runtime, directory);

  async function waitFor(status: MailExportTaskStatus) {
    // Polls for up to 90 seconds, then reads the task again to return it whole. The status must
    // therefore be one that lasts, such as completed or paused.
    await expect.poll(client().latest, { timeout: 90_000 }).toMatchObject({ status });
    const task = await client().latest();
    if (!task) throw new Error('There is no task.');
    return task;
  }

  return {
    account,
    control: service.control,
    directory,
    folders,
    client,
    waitFor,
    /** Puts a mail into the folder that `start` exports. */
    receive: (subject: string, mail: { date?: number; fileNames?: string[] } = {}) =>
      service.control.receiveMail({
        email,
        from: { email: 'a@x.example' },
        subject,
        folderId,
        ...mail,
      }),
    // Exports the folder that receive fills, unless the request names another source, as the
    // spread comes last.
    async start(request?: Partial<MailExportRequest>) {
      const source = { type: 'folder', folderId, folderName: 'Folder 1.1' } as const;
      return unwrap(await client().create({ source, ...request }));
    },
    // Waits for a pause first, because resuming needs the id of the pause in progress. The pause
    // is returned so that a test can check which mail caused it.
    async resume() {
      const { taskId, pause } = await waitFor('paused');
      const pauseId = pause?.pauseId ?? '';
      unwrap(deserializeResult(await client().page.resumeExportTask({ taskId, pauseId })));
      return pause;
    },
  };
}

/** Lets minutes pass in a second. */
function hurry(): void {
  // Only these timers are faked. setInterval stays real and drives the clock below, and Date keeps
  // the real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  // Each tick of 2 real milliseconds advances the fake clock by 500, so time runs up to 250 times
  // as fast.
  const ticking = setInterval(() => void vi.advanceTimersByTimeAsync(500), 2);
  onTestFinished(() => {
    clearInterval(ticking);
    vi.useRealTimers();
  });
}

/**
 * Equal contents give equal strings, whatever ids or URIs the two mailboxes use for them.
 */
const digest = async (stream: Readable) =>
  createHash('sha256')
    .update(await buffer(stream))
    .digest('hex');

/**
 * String.replace can't wait for promises, so the replacements are computed first and then used up
 * in order. Promise.all keeps the order of the matches. The pattern needs the g flag, as match
 * would otherwise return one match together with its groups.
 */
async function replaceAsync(
  text: string,
  pattern: RegExp,
  map: (match: string) => Promise<string>,
) {
  const replacements = await Promise.all(text.match(pattern)?.map(map) ?? []);
  return text.replace(pattern, () => replacements.shift() ?? '');
}

/**
 * The two mailboxes may list their mail in different orders, so both lists are sorted by their
 * JSON text before they are compared.
 */
const inOrder = <T>(mails: T[]) =>
  mails.toSorted((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1));

it('writes a mailbox that imports as the same mail, and that readpst reads', async () => {
  const { account, control, directory, folders, start, waitFor } = await setUp({ mails: 120 });
  const { instance, email } = account;
  // The body shows b.png before a.png, the reverse of pictureNames, so pictures have to be matched
  // by their content ids and not by position.
  control.receiveMail({
    email,
    from: { name: '李雷', email: 'li@x.example' },
    subject: 'Pictures 🚢',
    body: '<img src="cid:b.png"><img src="cid:a.png">',
    pictureNames: ['a.png', 'b.png'],
    largeFile: { name: 'survey.bin', size: 3_000_000 },
  });
  // The export has to leave this mail out and count it as skipped.
  control.receiveMail({
    email,
    from: { email: 'a@x.example' },
    subject: 'Not to be passed on',
    confidentiality: { confidentialMode: true, operationForbidden: true },
  });
  await start({ source: { type: 'account' } });
  const task = await waitFor('completed');
  // The others must be empty: a completed export leaves its PST file and no partial file beside
  // it.
  const [file = '', ...others] = await readdir(directory);
  expect([file, others]).toEqual([expect.stringMatching(/^Archive_\d{8}_\d{6}\.pst$/), []]);

  // Climbs from a folder to its topmost parent. A folder B inside A gives "/A/B", and an id that
  // is not in the list ends the path with an empty string.
  const pathOf = (
    id: string | null,
    all: { id: string; parentId?: string | null; name?: string }[],
  ): string => {
    const folder = all.find((candidate) => candidate.id === id);
    return folder ? `${pathOf(folder.parentId ?? null, all)}/${folder.name}` : '';
  };
  // A recipient without an alias is compared with the address as its name. A missing list counts
  // as empty.
  const people = (list: (CoreApiRecipient | undefined)[] = []) =>
    list.map((one) => toPerson({ name: one?.alias || one?.address, email: one?.address }));

  const originalFolders = folders.map((folder) => ({ ...folder, id: folder.folderId }));
  const originals = [];
  let protectedCount = 0;
  for (const { id: folderId } of originalFolders) {
    // One page of 200 has to hold all mail of a folder, as no further page is read. The query of
    // the imported mailbox below has the same limit.
    const { dataList } = await listMail(account.remote, { folderId }, { length: 200 });
    for (const { mailId: itemId } of dataList) {
      const data = JSON.stringify({ itemId });
      const mail = unwrap(
        await instance.coreApiHttpClient.get('/v1/mail/detail', { data }),
      ) as CoreApiMail;
      // These are the mails that the export can't copy. They are counted here, and the count must
      // equal skippedMailCount.
      if (
        mail.extendHeaders?.['x-tervix-action-type'] === 'inputPassword' ||
        mail.confidentialityForSave?.operationForbidden
      ) {
        protectedCount++;
        continue;
      }
      const read = async (attachment: { id: string; name: string; size: number }) =>
        digest(unwrap(await instance.getMailAttachmentContentStream(mail, attachment)));
      const files = [...(mail.attachList ?? []), ...(mail.resourceList ?? [])];
      const shown = new Set<object>();
      // References to pictures differ between the mailboxes, so each is replaced by the hash of
      // its picture. A reference without a matching resource stays as it is.
      const html = await replaceAsync(mail.bodyHTML ?? '', /cid:[^"]+/g, async (reference) => {
        const image = mail.resourceList?.find(({ contentId }) => `cid:${contentId}` === reference);
        if (image) shown.add(image);
        return image ? read(image) : reference;
      });
      // A resource that the body shows is compared through the body. One that it doesn't show is
      // expected among the attachments of the copy.
      const attached = files.filter((one) => !shown.has(one));
      originals.push({
        folder: `/${email}${pathOf(folderId, originalFolders)}`,
        subject: mail.subject,
        date: new Date(mail.date).toISOString(),
        people: [[mail.from], mail.to, mail.cc, mail.bcc, mail.replyTos].map(people),
        isRead: mail.read,
        body: html || mail.bodyPlain || '',
        files: await Promise.all(attached.map(async (one) => [one.name, await read(one)])),
      });
    }
  }

  const { importMailbox, client, pstDataSource } = await startPstMailboxes();
  const accountId = await importMailbox(join(directory, file));
  const serve = createPstAttachmentHandler(pstDataSource.getMailResource, accountId);
  const read = async (uri: string) =>
    digest(unwrap(await serve(unwrap(parseDownloadAttachmentSchemeUri(uri)))).stream);
  const importedFolders = unwrap(
    await client.request('PSTMailboxGetMailFolderList', { accountId }),
  );
  const copies = [];
  for (const { id: folderId } of importedFolders) {
    const query = { accountId, folderId, length: 200 };
    const { mailList } = unwrap(await client.request('PSTMailboxQueryMailList', query));
    for (const { mailId, isRead } of mailList) {
      const mail = unwrap(await client.request('PSTMailboxGetMailDetail', { accountId, mailId }));
      const { bodyHtml = '', bodyText = '' } = mail.body;
      // Ampersands are escaped in an HTML attribute, so the URI has to be unescaped before it is
      // parsed.
      const html = await replaceAsync(bodyHtml, /corvane-desktop-mail-attachment:[^"]+/g, (uri) =>
        read(uri.replaceAll('&amp;', '&')),
      );
      // The fields stand in the same order as in originals, because inOrder sorts by JSON text and
      // a different order of keys would sort the two lists differently.
      copies.push({
        folder: pathOf(folderId, importedFolders),
        subject: mail.subject,
        date: mail.sentDateTime,
        people: [
          [mail.from],
          mail.toRecipients,
          mail.ccRecipients,
          mail.bccRecipients,
          mail.replyTo,
        ],
        isRead,
        body: html || bodyText,
        files: await Promise.all(
          mail.attachments.map(async (one) => [
            one.fileName,
            one.kind === 'binary' && (await read(one.uri)),
          ]),
        ),
      });
    }
  }

  // Without this check, two empty lists would compare as equal and the test would prove nothing.
  expect(originals.length).toBeGreaterThan(120);
  expect(inOrder(copies)).toEqual(inOrder(originals));
  // Folders without mail must arrive, too, which the comparison of mails can't show. The import
  // may hold further folders, such as parents.
  expect(importedFolders.map(({ id }) => pathOf(id, importedFolders))).toEqual(
    expect.arrayContaining(
      originalFolders.map(({ id }) => `/${email}${pathOf(id, originalFolders)}`),
    ),
  );
  // The total in the text includes the mails left out: with 130 originals it reads "2 of 132 mails
  // were left out".
  expect(task).toMatchObject({
    progress: { percent: 100 },
    completedMailCount: originals.length,
    skippedMailCount: protectedCount,
    error: { reason: `2 of ${originals.length + 2} mails were left out` },
  });

  // This directory is made only now, as the check above expects the PST file to be alone.
  const output = join(directory, 'readpst');
  await mkdir(output);
  // With its default of parallel jobs, readpst now and then loses a mail.
  execFileSync('readpst', ['-q', '-j', '0', '-e', '-o', output, join(directory, file)]);
  const extracted = await readdir(output, { recursive: true });
  expect(extracted.filter((name) => name.endsWith('.eml'))).toHaveLength(originals.length);
});

it.each(['13.2.0', '5.1.0'])(
  'exports mail before the end time from a server %s',
  async (version) => {
    const { account, control, receive, start, waitFor } = await setUp();
    const serverInfo = { ...account.instance.serverInfo, serviceVersion: version };
    vi.spyOn(account.instance, 'serverInfo', 'get').mockReturnValue(serverInfo);
    // These are 61 mails, of which 941 to 999 lie before the end time of 1000: 59 mails. The one
    // from the year 1 has a negative time and makes 60. The mail at exactly 1000 is left out, as
    // the end is exclusive.
    for (let date = 941; date <= 1001; date++) receive(`At ${date}`, { date });
    receive('From a program without dates', { date: Date.parse('0001-01-01T00:00Z') });
    // The export has to get through even though the tokens have expired before it starts.
    control.expireTokens({ email: account.email });
    await start({ endTimeExclusive: 1000 });
    const task = await waitFor('completed');
    expect([task.completedMailCount, task.error]).toEqual([60, undefined]);
    // Only the newer server is asked through this request, which shows that the two versions take
    // different paths.
    expect('MailListFolderMessages' in control.countRequests({})).toBe(version === '13.2.0');

    // Without the end time, the mails at 1000 and 1001 and this one join the 60 from before, which
    // makes 63.
    receive('From a wrong clock', { date: Date.UTC(3609, 5) });
    await start({ includesFutureMail: true });
    expect((await waitFor('completed')).completedMailCount).toBe(63);
  },
);

describe('a mail that fails', () => {
  it('counts as left out when an older server lists it and then loses it', async () => {
    const { account, control, receive, start, waitFor } = await setUp();
    const serverInfo = { ...account.instance.serverInfo, serviceVersion: '5.1.0' };
    vi.spyOn(account.instance, 'serverInfo', 'get').mockReturnValue(serverInfo);
    receive('Kept');
    const lost = receive('Lost');
    // The held request stops the export between listing and loading. Once the request is seen, the
    // mail is known to the export and can be deleted before its detail is read.
    control.hold({ request: 'GatewayLoadMail' });
    await start();
    await expect.poll(() => control.countRequests({}).GatewayLoadMail).toBeDefined();
    const op = RpcMailOperation.PermanentlyDelete;
    unwrap(await account.remote.request('MailOperateMails', { op, mails: JSON.stringify([lost]) }));
    control.release({ request: 'GatewayLoadMail' });
    const task = await waitFor('completed');
    expect(task).toMatchObject({ completedMailCount: 1, skippedMailCount: 1 });
  });

  it('pauses the export until the user continues, and only mail that is gone is left out', async () => {
    const { account, control, client, directory, receive, start, resume, waitFor } = await setUp();
    // A null character and a very long subject must not keep a mail from being exported. It is one
    // of the three completed mails below.
    receive(`Odd \0 ${'x'.repeat(3000)}`, { date: 1 });
    receive('Plan', { date: 2, fileNames: ['plan.txt'] });
    const deleted = receive('Deleted', { date: 3 });
    const moved = receive('Moved', { date: 4, fileNames: ['a.txt'] });
    // Status 429 is not a fault of the mail, so the same failure after a resume pauses again and
    // does not skip it.
    control.failNext({ request: '/v1/attachment', failure: { status: 429 }, times: 1000 });
    const { taskId } = await start();

    const first = await resume();
    expect(first?.subject).toBe('Plan');
    expect((await waitFor('paused')).progress.percent).toBe(40);
    // The id belongs to the pause that has already been resumed. It must not end the new one.
    const stale = await client().page.resumeExportTask({ taskId, pauseId: first?.pauseId ?? '' });
    expect(stale.value).toMatchObject({ code: 'MAIL_EXPORT_TASK_STATUS_CONFLICT' });
    expect(await readdir(directory)).toEqual([expect.stringMatching(/\.partial$/)]);

    const operate = async (op: string, mailId: string) =>
      unwrap(
        await account.remote.request('MailOperateMails', { op, mails: JSON.stringify([mailId]) }),
      );
    // One mail is gone for good, while the other only moves to another folder and gets a new id.
    // The export should skip the first and still find the second by its stable id.
    await operate(RpcMailOperation.PermanentlyDelete, deleted);
    await operate(RpcMailOperation.Delete, moved);
    control.reset({});
    await resume();
    const task = await waitFor('completed');
    expect(task).toMatchObject({ completedMailCount: 3, skippedMailCount: 1 });

    // The history has to survive a restart, and so does a deletion from it. Deleting a task
    // removes its entry but leaves the finished PST file.
    await account.restartClient();
    expect(await client().list()).toEqual([task]);
    await client().page.deleteExportTask({ taskId });
    await account.restartClient();
    expect(await client().list()).toEqual([]);
    expect(await readdir(directory)).toEqual([expect.stringMatching(/\.pst$/)]);
  });

  it('is left out when its attachment has the wrong size again after a pause', async () => {
    const { control, receive, start, resume, waitFor } = await setUp();
    receive('Cut', { date: 1, fileNames: ['plan.txt'] });
    receive('Fine', { date: 2, fileNames: ['plan.txt'] });
    // The two bad responses are used up by the first try and the one after the pause. The same
    // fault of the mail twice in a row makes the handler skip it, and the next mail gets its
    // proper content.
    control.failNext({ request: '/v1/attachment', failure: { status: 200 }, times: 2 });
    await start();
    await resume();
    expect(await waitFor('completed')).toMatchObject({
      completedMailCount: 1,
      skippedMailCount: 1,
      skippedSubjects: ['Cut'],
    });
  });

  it('is exported after a short loss of connection, even in the middle of an attachment', async () => {
    const { control, receive, start, waitFor } = await setUp();
    for (let number = 0; number < 12; number++) receive('Note');
    receive('Plan', { fileNames: ['plan.txt'] });
    // The service recovers after these failures, so the export has to overcome them by its own
    // retries. A pause would keep the task from completing, since nothing here resumes it.
    for (const [request, times] of [
      ['MailListFolderMessages', 3],
      ['MailGetMailIdByStableMimeId', 40],
      ['/v1/attachment', 3],
    ] as const) {
      control.failNext({ request, failure: 'cutConnection', times });
    }
    control.failNext({ request: '/v1/attachment', failure: 'halfJson' });
    hurry();
    await start();
    const task = await waitFor('completed');
    expect([task.completedMailCount, task.error]).toEqual([13, undefined]);
  });

  it('is never left out because the network is down', async () => {
    const { control, receive, start, resume, waitFor } = await setUp();
    for (let number = 0; number < 12; number++) receive('Note');
    const request = 'MailGetMailIdByStableMimeId';
    control.failNext({ request, failure: 'cutConnection', times: 10_000 });
    hurry();
    await start();
    // The same mail may fail again with the same code, but a cut connection is no fault of the
    // mail. So a second pause follows, and all 12 mails are exported once the network is back.
    await resume();
    await waitFor('paused');
    control.reset({});
    await resume();
    const task = await waitFor('completed');
    expect([task.completedMailCount, task.error]).toEqual([12, undefined]);
  });
});

it.each(['MailListFolderMessages', 'MailGetMailIdByStableMimeId', '/v1/attachment'] as const)(
  'goes on after a new sign-in if the old one expires at %s',
  async (request) => {
    const { account, control, receive, start, waitFor } = await setUp();
    for (let number = 0; number < 12; number++) receive('Note', { fileNames: ['a.txt'] });
    // Holding the request makes sure that the sign-in ends while it is in flight.
    control.hold({ request });
    await start();
    await expect.poll(() => control.countRequests({})[request]).toBeDefined();
    control.revokeTokens({ email: account.email });
    control.release({ request });
    const { accounts, signIn } = account.runtime;
    // The new sign-in has to come after the old instance is gone, or the test would not cover the
    // gap between them.
    await expect.poll(() => accounts.getInstance(account.email)).toBeUndefined();

    await signIn(account.email);
    const task = await waitFor('completed');
    expect([task.completedMailCount, task.error]).toEqual([12, undefined]);
    // The 12 attachments need 12 requests. The bound allows for a few repeats, but not for a
    // second download of them all, which would make 24.
    expect(control.countRequests({})['/v1/attachment']).toBeLessThan(20);
  },
);

describe('an export that does not finish leaves no file', () => {
  it('when it is cancelled while the service hangs', async () => {
    const { account, control, client, directory, receive, start, waitFor } = await setUp();
    receive('Plan', { fileNames: ['plan.txt'] });
    // A blank name is refused when the task is created, so the first export below can still start.
    expect((await client().create({ taskName: ' ' })).value).toMatchObject({
      code: 'MAIL_EXPORT_INVALID_PARAMS',
    });
    for (const request of [
      'MailListFolderMessages',
      '/v1/mail/detail',
      '/v1/attachment',
    ] as const) {
      control.reset({});
      // Ten minutes is far longer than waitFor polls, so the task can only end in time if
      // cancelling aborts the request in flight.
      control.delay({ request, milliseconds: 600_000 });
      const { taskId } = await start();
      await expect.poll(() => control.countRequests({})[request]).toBeDefined();
      expect((await client().create()).value).toMatchObject({
        reason: 'Only one export task can run at a time',
      });
      // A running task can't be deleted. It has to be cancelled first.
      expect((await client().page.deleteExportTask({ taskId })).isErr).toBe(true);
      unwrap(deserializeResult(await client().page.cancelExportTask({ taskId })));
      await waitFor('cancelled');
      expect(await readdir(directory)).toEqual([]);
    }
    expect(await readdir(account.userRootPath)).not.toContain('mail-export-progress.db');
  });

  it('when its account is signed out during a pause', async () => {
    const { account, control, directory, receive, start, waitFor } = await setUp();
    receive('Plan', { fileNames: ['plan.txt'] });
    control.failNext({ request: '/v1/attachment', failure: { status: 200 } });
    await start();
    await waitFor('paused');
    // Signing out without an error cancels the waiting export. The task then shows neither the
    // pause nor an error.
    await account.runtime.accounts.disposeInstance(account.email);
    const task = await waitFor('cancelled');
    expect(task).not.toHaveProperty('pause');
    expect(task.error).toBeUndefined();
    expect(await readdir(directory)).toEqual([]);
  });

  it('when its account is removed after its sign-in has expired', async () => {
    const { account, control, directory, receive, start, waitFor } = await setUp();
    receive('Plan', { fileNames: ['plan.txt'] });
    control.hold({ request: '/v1/attachment' });
    await start();
    await expect.poll(() => control.countRequests({})['/v1/attachment']).toBe(1);
    // An expired sign-in alone does not cancel the export, which could go on after a new one.
    // Releasing the account takes that chance away.
    await account.runtime.accounts.disposeInstance(account.email, new LoginExpiredError());
    unwrap(await account.runtime.accounts.release(account.email));
    await waitFor('cancelled');
    expect(await readdir(directory)).toEqual([]);
  });

  it('when the service is unreachable', async () => {
    const { account, directory, start, waitFor } = await setUp();
    // The service stops before the export starts, so there is no mail to pause at and the task
    // fails with the network error.
    await account.stopService();
    hurry();
    await start();
    expect((await waitFor('failed')).error?.code).toBe('REQUEST_NETWORK_UNKNOWN_ERROR');
    expect(await readdir(directory)).toEqual([]);
  });

  it('when the disk is full', async () => {
    const { directory, receive, start, waitFor } = await setUp();
    receive('Note');
    // The handle serves only to reach the prototype that file handles share, as the module exports
    // FileHandle just as a type. The mock then makes writes through other handles fail, too.
    await using handle = await open(directory, 'r');
    const noSpace = Object.assign(new Error('No space'), { code: 'ENOSPC', syscall: 'write' });
    const prototype: FileHandle = Object.getPrototypeOf(handle);
    using _write = vi.spyOn(prototype, 'write').mockRejectedValue(noSpace);
    await start();
    expect((await waitFor('failed')).error?.code).toBe('IO_INSUFFICIENT_DISK_SPACE');
    expect(await readdir(directory)).toEqual([]);
  });
});

it('stays inside the directory, and keeps a file that has taken its name meanwhile', async () => {
  const { control, directory, receive, start, resume, waitFor } = await setUp();
  receive('Plan', { fileNames: ['plan.txt'] });
  control.failNext({ request: '/v1/attachment', failure: { status: 200 } });
  // The name tries to climb out of the directory and holds separators and a colon. Its 200 ships
  // take 800 bytes in UTF-8, more than the 255 that many file systems allow for a name.
  await start({ taskName: `../2024/05: ${'🚢'.repeat(200)}` });
  await waitFor('paused');
  const [unfinished = ''] = await readdir(directory);
  // Cuts the name of the partial file back to the final one: "a.pst.x.partial" gives "a.pst". A
  // file of that name then appears during the pause.
  const taken = unfinished.replace(/\.pst\..+/, '.pst');
  await writeFile(join(directory, taken), 'precious');
  await resume();
  await waitFor('completed');
  // The export moves on to a numbered name and leaves the other file as it was. The numbered one
  // sorts first, since "(" comes before ".".
  expect((await readdir(directory)).sort()).toEqual([taken.replace('.pst', '(1).pst'), taken]);
  expect(await readFile(join(directory, taken), 'utf8')).toBe('precious');
});

it('starts a new history in place of a corrupt one', async () => {
  const { account, client } = await setUp();
  // These 7000 bytes are no database. The list has to come back empty and not as an error.
  await writeFile(join(account.userRootPath, 'mail-export-history.db'), 'garbage'.repeat(1000));
  expect(await client().list()).toEqual([]);
});
