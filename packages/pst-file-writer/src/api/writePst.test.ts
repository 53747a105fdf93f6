/*
 * Writes one archive with `writePst` before the tests, then has it read by the format checkers, a
 * reader library and two command-line programs. All tests share the file at `path` and only read
 * it. The mails defined here serve twice: they are written, and `expectedMail` derives from them
 * what a reader should find. `describeMail` brings what the library returns into the same shape,
 * so that both can be compared as a whole.
 */
import { spawnSync } from 'node:child_process';
import { createHash, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { type PSTAttachment, PSTFile, type PSTFolder, type PSTMessage } from 'pst-extractor';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { FileSink } from '../../test-support/fileSink.ts';
import { memorySource } from '../../test-support/memorySource.ts';
import { NdbChecker } from '../../test-support/ndbChecker.ts';
import { ObjectChecker } from '../../test-support/objectChecker.ts';
import { type PstAttachment, type PstMailbox, type PstMessage, writePst } from '../index.ts';

const INBOX_COUNT = 5000;
/**
 * Matched by index with `attachments` below. The sizes range from empty to 20 MB, and `as const`
 * keeps the list a tuple, so that its items are known to exist.
 */
const attachmentBytes = [
  randomBytes(20_000_000),
  Buffer.from('Subject: Inner\r\n\r\nThe mail inside.\r\n'),
  Buffer.alloc(0),
  randomBytes(9000),
] as const;
const attachments: PstAttachment[] = [
  {
    kind: 'ordinary',
    filename: 'Plan für März 📅.bin',
    mimeType: 'application/octet-stream',
    source: memorySource(attachmentBytes[0]),
  },
  {
    kind: 'ordinary',
    filename: 'Inner.eml',
    mimeType: 'message/rfc822',
    source: memorySource(attachmentBytes[1]),
  },
  { kind: 'ordinary', source: memorySource(attachmentBytes[2]) },
  {
    kind: 'inline-image',
    filename: 'logo.png',
    mimeType: 'image/png',
    contentId: 'inline-1@example.com',
    source: memorySource(attachmentBytes[3]),
  },
];

/**
 * Puts the hard cases into one mail: half a surrogate pair, a NUL, a name of 2000 characters, a
 * recipient without a name, bodies of over a million UTF-16 units, and a sender other than `from`.
 */
const special: PstMessage = {
  subject: 'Re: Grüße 😀 und ein halbes \ud83d und ein NUL \0.',
  textBody: `Lang 😀 ${'Zeile für Zeile.\r\n'.repeat(80_000)}`,
  htmlBody: `<p>${'Ein Absatz 😀. '.repeat(70_000)}</p><img src="cid:inline-1@example.com">`,
  attachments,
  from: { name: 'Jürgen 😀', emailAddress: 'juergen@example.com' },
  sender: { name: 'Office', emailAddress: 'office@example.com' },
  to: [{ name: 'x'.repeat(2000), emailAddress: 'long@example.com' }, { emailAddress: 'b@c.de' }],
  cc: [{ name: 'Carla', emailAddress: 'carla@example.com' }],
  bcc: [{ name: 'Bert', emailAddress: 'bert@example.com' }],
  replyTo: [{ name: 'Desk', emailAddress: 'desk@example.com' }],
  internetMessageId: '<special@example.com>',
  sentAt: new Date('2024-02-29T12:34:56.789Z'),
  receivedAt: new Date('2024-02-29T12:35:00.001Z'),
  isRead: true,
  importance: 'high',
};
/**
 * Leaves out every optional field, so that the defaults are tested.
 */
const bare: PstMessage = { subject: '', attachments: [] };
const imageOnly: PstMessage = {
  subject: 'Image',
  htmlBody: '<img src="cid:inline-1@example.com">',
  attachments: attachments.slice(3),
};
/**
 * The tests with the reader library don't open the folder of these mails; the checkers and the
 * command-line programs cover it.
 */
const longLines: PstMessage = {
  subject: 'x'.repeat(1000),
  attachments: [],
  to: [{ name: 'y'.repeat(1000), emailAddress: 'y@example.com' }],
};

/**
 * Depends on nothing but the number, so a test can build the same mail again instead of keeping
 * thousands. Mail 7, for example, has two emojis in its subject, its body text eight times, no
 * HTML, "Sender 7", and is unread.
 */
function inboxMail(number: number): PstMessage {
  return {
    subject: `Mail ${number} ${'😀'.repeat(number % 5)}`,
    textBody: `Body ${number} `.repeat((number % 40) + 1),
    htmlBody: number % 3 === 0 ? `<b>${number}</b>` : undefined,
    attachments: [],
    from: { name: `Sender ${number % 17}`, emailAddress: `s${number % 17}@example.com` },
    to: [{ name: 'Me', emailAddress: 'me@example.com' }],
    sentAt: new Date(1_600_000_000_000 + number * 60_000),
    receivedAt: new Date(1_600_000_001_000 + number * 60_000),
    isRead: number % 4 === 0,
  };
}

/**
 * Made while the file loads, not in a hook: the table of programs at the end needs both paths when
 * the tests are defined, before any hook runs.
 */
const directory = mkdtempSync(join(tmpdir(), 'pst-file-writer-'));
const path = join(directory, 'archive.pst');
afterAll(() => rmSync(directory, { recursive: true }));

beforeAll(async () => {
  const sink = await FileSink.create(path);
  const written = await writePst(
    { sink, store: { displayName: 'Archive' }, createStoreRecordKey: () => ok(randomBytes(16)) },
    async (writer) => {
      const account = expectOk(writer.createFolder(writer.root, { name: 'me@example.com' }));
      const inbox = expectOk(writer.createFolder(account, { name: 'Inbox' }));
      const projects = expectOk(writer.createFolder(inbox, { name: 'Projekte 😀' }));
      // Differs from the folder before only in its first letter's case, which counts as an equal
      // name: a reader finds it as "projekte 😀 (2)".
      expectOk(writer.createFolder(inbox, { name: 'projekte 😀' }));
      // Nothing visible is left of this name, and a reader finds "Unnamed".
      expectOk(writer.createFolder(inbox, { name: '\0 ' }));
      const lines = expectOk(writer.createFolder(account, { name: 'Long lines' }));
      for (let i = 0; i < 20; i++) expectOk(await writer.addMessage(lines, longLines));
      for (let number = 0; number < INBOX_COUNT; number++) {
        expectOk(await writer.addMessage(inbox, inboxMail(number)));
        // These mails go in between those of the inbox, so the writer has two folders growing at
        // the same time.
        if (number === 100) expectOk(await writer.addMessage(projects, special));
        if (number === 200) expectOk(await writer.addMessage(projects, bare));
        if (number === 300) expectOk(await writer.addMessage(projects, imageOnly));
      }
      return ok();
    },
  );
  // Closed before the check, so that a failed expectation doesn't leave the file open.
  await sink.close();
  // The six folders are the account, the inbox, its three subfolders and "Long lines". The 23 are
  // twenty mails with long lines and the three in `projects`.
  expect(written.value).toMatchObject({ folderCount: 6, messageCount: INBOX_COUNT + 23 });
});

/**
 * Unwraps a result or throws, so that a failed step ends the setup at once, with the original
 * error as its cause.
 */
function expectOk<T>(result: EitherResult<T>): T {
  if (result.isErr()) throw new Error(result.value.reason, { cause: result.value });
  return result.value;
}

// The second checker works on what the first one returns, and that object's list of problems is
// read last. Comparing with an empty list prints the problems themselves on failure.
it('keeps every rule of the format', () => {
  const file = new NdbChecker(path).checkAll();
  new ObjectChecker(file).checkAll();
  file.close();
  expect(file.problems).toEqual([]);
});

describe('the reader library', () => {
  it('returns the mails of the large folder, in order', () => {
    const { file, folder } = openFolder('me@example.com', 'Inbox');
    // Every fourth mail is read, from 0 to 4996. That makes 1250, and 3750 of the 5000 are unread;
    // this number has to change with `INBOX_COUNT`.
    expect(folder).toMatchObject({ contentCount: INBOX_COUNT, unreadCount: 3750 });
    // The reader takes its time: every tenth mail will do.
    for (let number = 0; number < INBOX_COUNT; number += 10) {
      // The next child after this move is the mail at that position, so the comparison also proves
      // the order.
      folder.moveChildCursorTo(number);
      expect(describeMail(folder.getNextChild())).toEqual(expectedMail(inboxMail(number)));
    }
    file.close();
  });

  it('returns long and odd texts, people and attachments', () => {
    const { file, folder } = openFolder('me@example.com', 'Inbox', 'Projekte 😀');
    const mails = [...mailsOf(folder)];
    expect(mails.map(describeMail)).toEqual([special, bare, imageOnly].map(expectedMail));
    const [mail] = mails;
    // Written out in full, since `expectedMail` computes its subject and could share a mistake
    // with the writer.
    expect(mail?.subject).toBe('Re: Grüße 😀 und ein halbes \ufffd und ein NUL .');
    expect(mail?.replyRecipientNames).toBe('Desk');
    const found = Array.from({ length: attachments.length }, (_, i) => mail?.getAttachment(i));
    expect(found.map((attachment) => attachment && describeAttachment(attachment))).toEqual(
      attachments.map((attachment, i) => ({
        name: attachment.filename ?? '',
        mimeType: attachment.mimeType ?? '',
        contentId: attachment.kind === 'inline-image' ? attachment.contentId : '',
        digest: digest(attachmentBytes[i] ?? Buffer.alloc(0)),
      })),
    );
    file.close();
  });

  it.each([
    ['the second of two equal names', 'projekte 😀 (2)'],
    ['a blank name', 'Unnamed'],
  ])('finds the folder with %s as %s', (_, name) => {
    const { file, folder } = openFolder('me@example.com', 'Inbox', name);
    expect(folder.contentCount).toBe(0);
    file.close();
  });
});

/**
 * Walks down from the root by exact display names. The named folder at the top lies above those
 * that the writer's callback creates. The caller closes the file.
 */
function openFolder(...names: string[]): { file: PSTFile; folder: PSTFolder } {
  const file = new PSTFile(path);
  const folder = ['Top of Personal Folders', ...names].reduce((parent, name) => {
    const child = parent.getSubFolders().find(({ displayName }) => displayName === name);
    if (!child) throw new Error(`There is no folder ${name}`);
    return child;
  }, file.getRootFolder());
  return { file, folder };
}

function* mailsOf(folder: PSTFolder): Generator<PSTMessage> {
  // The folder itself keeps the cursor, so a walk goes on from where earlier calls left it.
  for (let mail = folder.getNextChild(); mail !== null; mail = folder.getNextChild()) yield mail;
}

/**
 * Bodies are compared by digest, as a failure would otherwise print more than a million
 * characters. Missing dates come as null and become undefined, as in the source mails.
 */
function describeMail(mail: PSTMessage) {
  const recipients = Array.from({ length: mail.numberOfRecipients }, (_, i) => {
    const recipient = mail.getRecipient(i);
    return [recipient?.recipientType, recipient?.displayName, recipient?.emailAddress];
  });
  return {
    subject: mail.subject,
    textBody: digest(mail.body),
    htmlBody: digest(mail.bodyHTML),
    from: [mail.sentRepresentingName, mail.sentRepresentingEmailAddress],
    sender: [mail.senderName, mail.senderEmailAddress],
    recipients,
    internetMessageId: mail.internetMessageId,
    sentAt: mail.clientSubmitTime ?? undefined,
    receivedAt: mail.messageDeliveryTime ?? undefined,
    isRead: mail.isRead,
    hasAttachments: mail.hasAttachments,
    attachmentCount: mail.numberOfAttachments,
    importance: mail.importance,
  };
}

function expectedMail(mail: PstMessage): ReturnType<typeof describeMail> {
  const { from = { emailAddress: '' }, to = [], cc = [], bcc = [] } = mail;
  // A mailbox without a name shows its address instead. Long names are cut: of the 2000 characters
  // in `special`, 1789 remain.
  const nameAndAddress = ({ name, emailAddress }: PstMailbox) => [
    (name || emailAddress).slice(0, 1789),
    emailAddress,
  ];
  // Recipient types count from 1 in the order to, cc, bcc. For `special` this gives 1, 1, 2, 3.
  const recipients = [to, cc, bcc].flatMap((mailboxes, index) =>
    mailboxes.map((mailbox) => [index + 1, ...nameAndAddress(mailbox)]),
  );
  // Without a sender of its own, a mail names `from` in both places. Importance is 2 for "high"
  // and 1 when it is left out.
  return {
    subject: mail.subject.replace('\0', '').toWellFormed(),
    textBody: digest(mail.textBody ?? ''),
    htmlBody: digest(mail.htmlBody ?? ''),
    from: nameAndAddress(from),
    sender: nameAndAddress(mail.sender ?? from),
    recipients,
    internetMessageId: mail.internetMessageId ?? '',
    sentAt: mail.sentAt,
    receivedAt: mail.receivedAt,
    isRead: mail.isRead ?? false,
    hasAttachments: mail.attachments.length > 0,
    attachmentCount: mail.attachments.length,
    importance: mail.importance === 'high' ? 2 : 1,
  };
}

function describeAttachment(attachment: PSTAttachment) {
  // An empty attachment gives an empty buffer, whose digest is right even if there is no stream to
  // read.
  const bytes = Buffer.alloc(attachment.filesize);
  attachment.fileInputStream?.readCompletely(bytes);
  return {
    name: attachment.longFilename,
    mimeType: attachment.mimeTag,
    contentId: attachment.contentId,
    digest: digest(bytes),
  };
}

function digest(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex');
}

describe.each([
  ['pffexport', 'pff-tools', ['-q', '-f', 'all', '-t', join(directory, 'exported'), path]],
  // With its default of parallel jobs, readpst now and then loses a mail.
  ['readpst', 'pst-utils', ['-q', '-j', '0', '-r', '-o', directory, path]],
])('%s', (program, debianPackage, args) => {
  // Asked while the tests are defined, because `skipIf` needs the answer then.
  const isInstalled = spawnSync('which', [program]).status === 0;
  it.skipIf(!isInstalled)(`reads the file without a complaint (needs ${debianPackage})`, () => {
    const { status, stdout, stderr } = spawnSync(program, args, { encoding: 'utf8' });
    // Compared together, so that a failure shows the program's message beside its status.
    expect({ status, stderr }).toEqual({ status: 0, stderr: '' });
    // Looks for complaints on the standard output too, which a status of 0 would not reveal.
    // "skipp" covers both "skipped" and "skipping".
    expect(stdout).not.toMatch(/error|unable|corrupt|skipp/i);
  });
});
