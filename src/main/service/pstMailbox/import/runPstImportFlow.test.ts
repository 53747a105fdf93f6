/*
 * Runs whole imports on small PST files written for each test and checks the rows that end up in
 * the databases. Damage is simulated by overwriting a marker word in the finished file. Further
 * tests compose .eml files from mails that were read back from such a PST, and check the summary
 * text.
 */
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { parseMailFile } from 'corvane-mime';
import { openPstFile } from 'corvane-pst-file-parser';
import { unwrap } from 'corvane-testing/node';
import PostalMime from 'postal-mime';
import type { PstMessage } from 'pst-file-writer';
import {
  memorySource,
  patchPstData,
  type TestPstFolders,
  writeTestPst,
} from 'pst-file-writer/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openConnection } from '../../storage/database/createDatabaseInstance.ts';
import { makeTemporaryRoot } from '../testing/startPstMailboxes.ts';
import { composeEml } from './composeEml.ts';
import { runPstImportFlow } from './runPstImportFlow.ts';
import { summarize } from './summarize.ts';

/**
 * Each call gets its own directory, so tests share no files.
 */
async function prepare(folders: TestPstFolders) {
  const root = await makeTemporaryRoot();
  return {
    accountId: '1',
    pstFilePath: await writeTestPst(join(root, 'test.pst'), folders),
    mailDBPath: join(root, 'mailbox.db'),
    attachmentDBPath: join(root, 'attachments.db'),
  };
}

/**
 * Opens a connection of its own once the import has ended. `pluck` makes `get` return the bare
 * number instead of a row object.
 */
function countRows(path: string, table: string) {
  const database = openConnection(path);
  const count = database.prepare(`SELECT count(*) FROM ${table}`).pluck().get();
  database.close();
  return count;
}

const withFile = (content: string) => ({
  attachments: [
    { kind: 'ordinary', filename: 'a.txt', source: memorySource(Buffer.from(content)) } as const,
  ],
});

it('stores equal attachments once', async () => {
  // Three mails carry three attachments but only two different contents. That makes three records
  // and two stored blobs.
  const input = await prepare({ A: [withFile('same'), withFile('other')], B: [withFile('same')] });
  unwrap(await runPstImportFlow(input));
  expect(countRows(input.mailDBPath, 'Mail')).toBe(3);
  expect(countRows(input.mailDBPath, 'Attachment')).toBe(3);
  expect(countRows(input.attachmentDBPath, 'AttachmentData')).toBe(2);
});

it('finishes the running batch when it is cancelled', async () => {
  // 250 mails make three batches, so the import is still far from its end when the first progress
  // call cancels it.
  const input = await prepare({ Inbox: Array.from({ length: 250 }, () => ({})) });
  const controller = new AbortController();
  const { signal } = controller;
  const result = await runPstImportFlow({ ...input, signal, onProgress: () => controller.abort() });
  expect(result.value).toEqual({
    code: 'PST_IMPORT_CANCELED',
    reason: 'PST import next batch mails canceled',
  });
  // The first batch was saved before progress was reported, and the check before the second batch
  // stops the import. That leaves 100 rows.
  expect(countRows(input.mailDBPath, 'Mail')).toBe(100);
});

/**
 * The padding decides what the damage hits. As the cases below show, the bare six-letter word in a
 * body costs the whole mail, while this 9006-character value costs only the body or the
 * attachment.
 */
const needle = `needle${'.'.repeat(9000)}`;

async function prepareDamaged(mails: TestPstFolders[string]) {
  const input = await prepare({ Inbox: mails });
  // Both words have six bytes, so the patch changes content without moving anything else in the
  // file.
  patchPstData(input.pstFilePath, Buffer.from('needle'), Buffer.from('noodle'), { isDamage: true });
  return input;
}

it.each([
  ['leaves out a mail with damaged properties', { htmlBody: 'needle' }, 102],
  ['keeps a mail with a damaged body', { htmlBody: needle }, 103],
  ['keeps a mail with a damaged attachment', withFile(needle), 103],
])('%s, counts it, and imports the others', async (_, damaged, mailCount) => {
  // With the damaged mail in front and an empty one at the end there are 103 mails. They fill one
  // batch and start a second, which shows that the import goes on after the damage.
  const others = Array.from({ length: 101 }, () => withFile('intact'));
  const input = await prepareDamaged([damaged, ...others, {}]);
  const onProgress = vi.fn();
  const imported = await runPstImportFlow({ ...input, onProgress });
  // Each case damages one mail, whether it goes missing or is only incomplete. Progress still
  // reaches 103, as it counts mails that were left out. The 101 attachment records all come from
  // the intact mails.
  expect(imported.value).toEqual({ damagedMailCount: 1 });
  expect(onProgress).toHaveBeenLastCalledWith({ processed: 103, total: 103 });
  expect(countRows(input.mailDBPath, 'Mail')).toBe(mailCount);
  expect(countRows(input.mailDBPath, 'Attachment')).toBe(101);
});

it('fails when no mail can be read', async () => {
  // The only mail is unreadable, so the missing count equals the total and the import fails
  // instead of succeeding with nothing.
  const input = await prepareDamaged([{ htmlBody: 'needle' }]);
  const code = 'PARSE_PST_MESSAGE_FAILED';
  expect((await runPstImportFlow(input)).value).toMatchObject({ code });
});

function openFirstMail(path: string) {
  const parser = unwrap(openPstFile(path));
  // Closed only when the test ends, because the returned message still reads from the open file
  // while the .eml is composed.
  onTestFinished(parser.close);
  // Takes the last folder listed, which is where these tests expect their single Inbox.
  const folderId = unwrap(parser.getMailFolders()).at(-1)?.id ?? '';
  const [message] = unwrap(parser.getMailList({ folderId, offset: 0, length: 1 })).mailList;
  if (!message) throw new Error('The mail is missing');
  return message;
}

async function writeEml(mail: Partial<PstMessage>) {
  const { pstFilePath } = await prepare({ Inbox: [mail] });
  return buffer(composeEml(openFirstMail(pstFilePath)));
}

it('writes a mail as .eml, as it does for attached mails', async () => {
  // The umlauts in name and subject check that non-ASCII headers survive the encoding and
  // decoding.
  const from = { name: 'Zoë', emailAddress: 'zoe@example.com' };
  const mail = { ...withFile('content'), subject: 'Grüße', textBody: 'Hello', from };
  const eml = await writeEml(mail);
  expect(await PostalMime.parse(eml, { attachmentEncoding: 'utf8' })).toMatchObject({
    subject: 'Grüße',
    from: { name: 'Zoë', address: 'zoe@example.com' },
    text: 'Hello\n',
    attachments: [{ filename: 'a.txt', content: 'content' }],
  });
});

it('dates the .eml of a draft to its creation', async () => {
  // Fixes the clock while the PST is written, so the draft is created on 1 June 2009 (months count
  // from 0). Only Date is faked, which leaves the timers that file access may need untouched.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2009, 5, 1) });
  onTestFinished(() => void vi.useRealTimers());
  const { pstFilePath } = await prepare({ Inbox: [{ subject: 'Draft' }] });
  // The real clock is back before the .eml is composed. A date taken from the current time would
  // therefore fail the test.
  vi.useRealTimers();
  const eml = await buffer(composeEml(openFirstMail(pstFilePath)));
  expect(unwrap(await parseMailFile(eml)).date).toBe(Date.UTC(2009, 5, 1));
});

it('invents no address for the author of an .eml', async () => {
  // This is a directory name, not an internet address. The name must be kept and the address left
  // empty.
  const eml = await writeEml({ from: { name: 'Zoë', emailAddress: '/O=FIRMA/CN=ZOE' } });
  expect(unwrap(await parseMailFile(eml)).from).toEqual({ name: 'Zoë', email: '' });
});

it('summarises a mail that has only an HTML body', () => {
  // Head, comment and tags each turn into a space, and the runs of spaces then collapse into one.
  // The entity is decoded after the tags are gone, and the unclosed tags at the end do no harm.
  const html = '<head><style>p{}</style></head><!-- x --><p>R&amp;D</p>\n<p>meets <b>today';
  expect(summarize({ text: '', html })).toBe('R&D meets today');
});
