import { randomBytes } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { memorySource, patchPstData, writeTestPst } from 'pst-file-writer/testing';
import { afterAll, describe, expect, it, onTestFinished } from 'vitest';
import { attemptRead, openPstFile } from './index.ts';
import { inferIsMailFolder } from './mailFolders.ts';
import { MessageStoreWithIpmSubtree } from './rootMailFolder.ts';
import { convertRtf } from './rtf/convertRtf.ts';
import { decompressRtf } from './rtf/decompressRtf.ts';

const directory = mkdtempSync(join(tmpdir(), 'pst-parser-'));
const path = join(directory, 'test.pst');
afterAll(() => rmSync(directory, { recursive: true }));

const hex = (text: string) => Buffer.from(text, 'hex');
const numbered = (count: number) => Array.from({ length: count }, (_, n) => ({ subject: `#${n}` }));

function unwrap<T>(result: EitherResult<T>): T {
  if (result.isErr()) throw new Error(result.value.reason);
  return result.value;
}

function open() {
  const parser = unwrap(openPstFile(path));
  onTestFinished(parser.close);
  const folders = unwrap(parser.getMailFolders());
  const readRange = (name: string, offset = 0, length = 100) => {
    const folderId = folders.find((folder) => folder.name === name)?.id ?? '';
    return unwrap(parser.getMailList({ folderId, offset, length }));
  };
  return { folders, readRange };
}

/** Reads all that the file holds, as an import does. */
function readEverything(): EitherResult<unknown[]> {
  const parser = openPstFile(path);
  if (parser.isErr()) return parser;
  const { getMailFolders, getMailList, close } = parser.value;
  const read = attemptRead(() => {
    const folders = getMailFolders();
    if (folders.isErr()) return folders;
    const contents: unknown[] = [];
    for (const { id: folderId, total: length } of folders.value) {
      const page = getMailList({ folderId, offset: 0, length });
      if (page.isErr()) return page;
      for (const mail of page.value.mailList) {
        contents.push(mail.subject, mail.body, mail.readRecipients());
        if (mail.attachmentCount === 0) continue;
        contents.push(mail.getAttachment(0).readContent().toString('hex'));
      }
    }
    return ok(contents);
  });
  close();
  return read;
}

it('lists folders depth first, and reads a large one in ranges', async () => {
  await writeTestPst(path, { Inbox: numbered(1050), 'Inbox/Über': [{ isRead: true }], Sent: [] });
  const { folders, readRange } = open();
  const [, inbox, child] = folders;
  expect(folders.map(({ name, total, unread }) => [name, total, unread])).toEqual([
    ['Deleted Items', 0, 0],
    ['Inbox', 1050, 1050],
    ['Über', 1, 0],
    ['Sent', 0, 0],
  ]);
  expect(child?.parentId).toBe(inbox?.id);
  expect(readRange('Inbox', 900).hasMore).toBe(true);
  const last = readRange('Inbox', 1000);
  expect(last.hasMore).toBe(false);
  expect(last.mailList.map(({ subject }) => ({ subject }))).toEqual(numbered(1050).slice(1000));
});

it('lists the top folder when it holds mail itself', async () => {
  await writeTestPst(path, { '': numbered(2) });
  expect(open().folders[0]).toMatchObject({ parentId: undefined, total: 2 });
});

it('reads people, times, bodies and an attachment of two levels of blocks', async () => {
  const content = randomBytes(9_000_000);
  const person = (name: string) => ({ name, emailAddress: `${name}@example.com` });
  const address = (name: string) => ({ name, email: `${name}@example.com` });
  const sentAt = new Date('2024-02-29T10:00:00.123Z');
  const html = `<p>${'报告 '.repeat(5000)}</p>`;
  await writeTestPst(path, {
    Inbox: [
      {
        ...{ subject: 'Re: 报告', textBody: 'Grüße', htmlBody: html, sentAt, importance: 'high' },
        ...{ from: person('ann'), sender: person('bo'), replyTo: [person('list'), person('eve')] },
        ...{ to: [person('cy'), person('di')], cc: [person('ed')], bcc: [person('flo')] },
        attachments: [{ kind: 'ordinary', filename: 'big.bin', source: memorySource(content) }],
      },
    ],
  });
  const [mail] = open().readRange('Inbox').mailList;
  expect(mail).toMatchObject({
    subject: 'Re: 报告',
    from: address('ann'),
    sender: address('bo'),
    replyTo: [address('list'), address('eve')],
    body: { html, text: 'Grüße' },
    details: { sentAt, importance: 2, isRead: false },
  });
  expect(mail?.readRecipients()).toEqual({
    to: [address('cy'), address('di')],
    cc: [address('ed')],
    bcc: [address('flo')],
  });
  const attachment = mail?.getAttachment(0);
  expect(attachment).toMatchObject({ fileName: 'big.bin', size: content.length });
  expect(attachment?.readContent().equals(content)).toBe(true);
});

it.each([
  ['IPF.Note', -1, true],
  ['', 0, true],
  ['', -1, false],
  ['IPF.Note.OutlookHomepage', 3, false],
])('takes class "%s" with %i mails for a mail folder: %s', (containerClass, emailCount, isMail) => {
  expect(inferIsMailFolder({ containerClass, emailCount })).toBe(isMail);
});

it.each([
  ['a valid id', `00000000${'ab'.repeat(16)}22800000`, 0x8022],
  ['23 bytes', `00000000${'ab'.repeat(16)}228000`, undefined],
  ['flags', `01000000${'ab'.repeat(16)}22800000`, undefined],
  ["another store's key", `00000000${'cd'.repeat(16)}22800000`, undefined],
  ['a node that is no folder', `00000000${'ab'.repeat(16)}24800000`, undefined],
])('finds the top folder from %s', (_, entryId, nodeId) => {
  const getBytes = (id: number) => hex(id === 0x35e0 ? entryId : 'ab'.repeat(16));
  expect(new MessageStoreWithIpmSubtree({ getBytes }).getIpmSubtreeNodeId()).toBe(nodeId);
});

describe('RTF', () => {
  it('stands in for the body of a mail that has no other', async () => {
    const rtf = "{\\rtf1\\ansi\\ansicpg1252 Caf\\'e9 at nine\\par}";
    await writeTestPst(path, { Inbox: [{ htmlBody: `--------MELA----${rtf}` }] });
    // Turns the HTML property into the RTF property.
    patchPstData(path, hex('13100201'), hex('09100201'));
    const [mail] = open().readRange('Inbox').mailList;
    expect(mail?.body).toEqual({ html: '', text: 'Café at nine\r\n' });
  });

  it('is decompressed', () => {
    const stored =
      '2d0000002b0000004c5a4675f1c5c7a703000a007263706731323542320af32068656c0900' +
      '20627705b06c647d0a800fa0';
    expect(decompressRtf(hex(stored)).toString()).toBe(
      '{\\rtf1\\ansi\\ansicpg1252\\pard hello world}\r\n',
    );
  });

  it.each([
    ['{\\rtf1\\ansi\\fromhtml1{\\*\\htmltag <b>}Hi{\\*\\htmltag </b>}}', { html: '<b>Hi</b>' }],
    ["{\\rtf1\\ansi\\ansicpg936 \\'b1\\'a8\\u21578?}", { text: '报告' }],
    ['{\\rtf1\\ansi{\\info{\\author X}}a\\cell b{\\pict 89504e}}', { text: 'a\tb' }],
    ['{\\rtf1\\mac one\\par two}', { text: 'one\ntwo' }],
  ])('converts %s', (rtf, converted) => {
    expect(convertRtf(Buffer.from(rtf))).toEqual(converted);
  });
});

describe('a damaged file', () => {
  const writeSample = () =>
    writeTestPst(path, {
      Inbox: [
        ...numbered(40),
        {
          textBody: 'needle',
          to: [{ emailAddress: 'a@example.com' }],
          attachments: [{ kind: 'ordinary', source: memorySource(Buffer.alloc(20_000, 'abc')) }],
        },
      ],
    });

  it.each([
    ['empty', () => Buffer.alloc(0), 'PARSE_PST_NOT_A_PST_FILE'],
    ['random', () => randomBytes(100_000), 'PARSE_PST_NOT_A_PST_FILE'],
    ['cut in its header', (file: Buffer) => file.subarray(0, 100), 'PARSE_PST_FILE_DAMAGED'],
    ['cut at its end', (file: Buffer) => file.subarray(0, -512), 'PARSE_PST_FILE_DAMAGED'],
    ['zeroed after its header', (file: Buffer) => file.fill(0, 600), 'PARSE_PST_FILE_DAMAGED'],
    ['of another version', (file: Buffer) => file.fill(36, 10, 11), 'PARSE_PST_UNSUPPORTED_FORMAT'],
  ])('is refused when it is %s', async (_, damage, code) => {
    writeFileSync(path, damage(readFileSync(await writeSample())));
    expect(readEverything().value).toMatchObject({ code });
  });

  it('never yields changed or fewer mails, wherever a byte is flipped', async () => {
    const file = readFileSync(await writeSample());
    const intact = unwrap(readEverything());
    const outcomes = new Set<boolean>();
    for (let position = 0x4800; position < 130_000; position += 397) {
      writeFileSync(
        path,
        Buffer.from(file).fill(~file.readUInt8(position), position, position + 1),
      );
      const read = readEverything();
      outcomes.add(read.isOk());
      if (read.isOk()) expect(read.value).toEqual(intact);
    }
    expect(outcomes).toEqual(new Set([true, false]));
  });

  it('keeps the mail of a folder whose table is unreadable', async () => {
    await writeTestPst(path, { Inbox: numbered(3) });
    // The table's row index pairs the id of each message with its position.
    patchPstData(path, hex('040001000000000024000100'), hex('ffff'), { isDamage: true });
    expect(
      open()
        .readRange('Inbox')
        .mailList.map(({ subject }) => subject),
    ).toEqual(['#0', '#1', '#2']);
  });
});
