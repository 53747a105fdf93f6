/*
 * Tests the parser from end to end, together with the folder, store and RTF helpers beneath it.
 * Most tests write a PST file with the writer package, often patch or damage its bytes, and then
 * open it through the public functions. All of them share one path, so a test must write its file
 * before opening it and cannot run alongside another. Intact files must give back what was
 * written, while damaged ones must give an error code or the same mails, never silently altered
 * ones.
 */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { computePstCrc32 } from 'pst-file-writer/format';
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

/**
 * Throws the reason of an error record, so that an unexpected failure shows up in the test's
 * output.
 */
function unwrap<T>(result: EitherResult<T>): T {
  if (result.isErr()) throw new Error(result.value.reason);
  return result.value;
}

/**
 * Has to be called within a running test, since the parser is closed when that test finishes.
 * Ranges are looked up by folder name, and the first folder of that name wins.
 */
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
  // Bodies, recipients and attachments are read outside the calls that return results, so what
  // they throw must be caught here to yield an error record as well.
  const read = attemptRead(() => {
    const folders = getMailFolders();
    if (folders.isErr()) return folders;
    const contents: unknown[] = [];
    for (const { id: folderId, total: length } of folders.value) {
      const page = getMailList({ folderId, offset: 0, length });
      if (page.isErr()) return page;
      for (const mail of page.value.mailList) {
        contents.push(mail.subject, mail.body, mail.readRecipients());
        if (mail.attachmentCount > 0) {
          // Hex strings let two complete reads be compared by value with toEqual.
          contents.push(mail.getAttachment(0).readContent().toString('hex'));
        }
        // A mail can carry damage without having thrown. It is checked after the mail's parts have
        // been read, and throwing it makes the whole read fail.
        if (mail.damage) throw mail.damage;
      }
    }
    return ok(contents);
  });
  close();
  return read;
}

/** The data of every block, as views of the file. A block is recognised by its trailer. */
function findBlocks(file: Buffer): Buffer[] {
  const blocks: Buffer[] = [];
  // Walks backwards because the trailer sits at the end of a block. For a length of 100 found at
  // end - 16, the data starts at end - 128. The file's length must be a multiple of 64 for the
  // steps to meet the block ends.
  for (let end = file.length; end > 0x4800; end -= 64) {
    const length = file.readUInt16LE(end - 16);
    const start = end - Math.ceil((length + 16) / 64) * 64;
    // A block holds at most 8192 bytes, of which 16 are the trailer. This also keeps the start
    // within the file.
    if (length === 0 || length > 8176) continue;
    const data = file.subarray(start, start + length);
    if (file.readUInt32LE(end - 12) !== computePstCrc32(data)) continue;
    blocks.unshift(data);
    // The loop then subtracts 64, so the next candidate ends exactly where this block starts.
    end = start + 64;
  }
  return blocks;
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
  // Ranges are 100 long by default: 900 + 100 is below 1050, whereas 1000 + 100 is past it and
  // yields the last 50 mails.
  expect(readRange('Inbox', 900).hasMore).toBe(true);
  const last = readRange('Inbox', 1000);
  expect(last.hasMore).toBe(false);
  expect(last.mailList.map(({ subject }) => ({ subject }))).toEqual(numbered(1050).slice(1000));
});

it('looks for subfolders where a file does not say whether there are any', async () => {
  await writeTestPst(path, { Inbox: [] });
  // The first two folders of a file are the root and the top folder.
  for (const _ of ['root', 'top']) patchPstData(path, hex('0a360b00'), hex('0b360b00'));
  expect(open().folders.map(({ name }) => name)).toEqual(['Deleted Items', 'Inbox']);
});

it('lists the top folder when it holds mail itself', async () => {
  // The empty path stands for the top folder itself.
  await writeTestPst(path, { '': numbered(2) });
  expect(open().folders[0]).toMatchObject({ parentId: undefined, total: 2 });
});

it('reads people, times, bodies and an attachment of two levels of blocks', async () => {
  // A block holds 8176 bytes and an index block 1021 ids, so one level reaches 8,347,696 bytes.
  // This content is larger and needs a second level.
  const content = randomBytes(9_000_000);
  const person = (name: string) => ({ name, emailAddress: `${name}@example.com` });
  const address = (name: string) => ({ name, email: `${name}@example.com` });
  const sentAt = new Date('2024-02-29T10:00:00.123Z');
  // At 15,000 characters and more, the HTML does not fit in one block either.
  const html = `<p>${'报告 '.repeat(5000)}</p>`;
  await writeTestPst(path, {
    Inbox: [
      {
        subject: 'Re: 报告',
        textBody: 'Grüße',
        htmlBody: html,
        sentAt,
        importance: 'high',
        from: person('ann'),
        sender: person('bo'),
        replyTo: [person('list'), person('eve')],
        to: [person('cy'), person('di')],
        cc: [person('ed')],
        bcc: [person('flo')],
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

// With an empty class the count decides: 0 is enough, -1 is not. The last row shows that starting
// with a mail class does not suffice.
it.each([
  ['IPF.Note', -1, true],
  ['IPF.Imap', 3, true],
  ['', 0, true],
  ['', -1, false],
  ['IPF.Note.OutlookHomepage', 3, false],
])('takes class "%s" with %i mails for a mail folder: %s', (containerClass, emailCount, isMail) => {
  expect(inferIsMailFolder({ containerClass, emailCount })).toBe(isMail);
});

// An entry id has 4 bytes of flags, the 16-byte key of the store and the node id in little-endian
// order, so 22800000 is 0x8022. Each refused row breaks one of these parts. In the last one,
// 0x8024 has another node type in its low five bits.
it.each([
  ['a valid id', `00000000${'ab'.repeat(16)}22800000`, 0x8022],
  ['23 bytes', `00000000${'ab'.repeat(16)}228000`, undefined],
  ['flags', `01000000${'ab'.repeat(16)}22800000`, undefined],
  ["another store's key", `00000000${'cd'.repeat(16)}22800000`, undefined],
  ['a node that is no folder', `00000000${'ab'.repeat(16)}24800000`, undefined],
])('finds the top folder from %s', (_, entryId, nodeId) => {
  // Any other property asked for yields the store's key.
  const getBytes = (id: number) => hex(id === 0x35e0 ? entryId : 'ab'.repeat(16));
  expect(new MessageStoreWithIpmSubtree({ getBytes }).getIpmSubtreeNodeId()).toBe(nodeId);
});

describe('RTF', () => {
  it('stands in for the body of a mail that has no other', async () => {
    const rtf = "{\\rtf1\\ansi\\ansicpg1252 Caf\\'e9 at nine\\par}";
    // The 16 characters before the RTF take the place of its header. MELA at offset 8 marks the
    // body as uncompressed, so the rest is returned as it is.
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

  // The second row mixes bytes of code page 936 with a Unicode escape, whose substitute "?" must
  // vanish. The last row yields a bare line feed, as the fallback does, where the parser library
  // writes a carriage return too.
  it.each([
    ['{\\rtf1\\ansi\\fromhtml1{\\*\\htmltag <b>}Hi{\\*\\htmltag </b>}}', { html: '<b>Hi</b>' }],
    ["{\\rtf1\\ansi\\ansicpg936 \\'b1\\'a8\\u21578?}", { text: '报告' }],
    ['{\\rtf1\\ansi{\\info{\\author X}}a\\cell b{\\pict 89504e}}', { text: 'a\tb' }],
    ['{\\rtf1\\mac one\\par two}', { text: 'one\ntwo' }],
  ])('converts %s', (rtf, converted) => {
    expect(convertRtf(Buffer.from(rtf))).toEqual(converted);
  });

  it('keeps the text of groups that are nested too deeply to parse', () => {
    // This is far beyond the depth at which conversion gives up on the parser and strips control
    // words instead. The space after \b belongs to the control word, so just the letters remain.
    const rtf = `{\\rtf1\\ansi ${'{\\b a'.repeat(100_000)}${'}'.repeat(100_001)}`;
    expect(convertRtf(Buffer.from(rtf))).toEqual({ text: 'a'.repeat(100_000) });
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

  // The codes show how far reading gets. A cut header still begins like a PST file, and zeroing
  // from byte 600 leaves the header usable, so that opening succeeds and listing folders fails.
  // The version is at offset 10.
  it.each([
    ['empty', () => Buffer.alloc(0), 'PARSE_PST_NOT_A_PST_FILE'],
    ['random', () => randomBytes(100_000), 'PARSE_PST_NOT_A_PST_FILE'],
    ['cut in its header', (file: Buffer) => file.subarray(0, 100), 'PARSE_PST_FILE_DAMAGED'],
    ['cut at its end', (file: Buffer) => file.subarray(0, -512), 'PARSE_PST_FILE_DAMAGED'],
    [
      'zeroed after its header',
      (file: Buffer) => file.fill(0, 600),
      'PARSE_PST_GET_SUB_FOLDERS_FAILED',
    ],
    ['of another version', (file: Buffer) => file.fill(36, 10, 11), 'PARSE_PST_UNSUPPORTED_FORMAT'],
  ])('is refused when it is %s', async (_, damage, code) => {
    writeFileSync(path, damage(readFileSync(await writeSample())));
    expect(readEverything().value).toMatchObject({ code });
  });

  it('never yields changed or fewer mails, wherever a byte is flipped', async () => {
    const file = readFileSync(await writeSample());
    const intact = unwrap(readEverything());
    const outcomes = new Set<boolean>();
    // Starts behind the header area and inverts one byte per round. The step of 397 is odd, so the
    // positions shift against the 64-byte grid of blocks. The file must be at least 130,000 bytes
    // long for this range.
    for (let position = 0x4800; position < 130_000; position += 397) {
      writeFileSync(
        path,
        Buffer.from(file).fill(~file.readUInt8(position), position, position + 1),
      );
      const read = readEverything();
      outcomes.add(read.isOk());
      if (read.isOk()) expect(read.value).toEqual(intact);
    }
    // Both outcomes must occur: bytes that nothing uses leave the read intact, others make it
    // fail. Otherwise the comparison above could pass without testing anything.
    expect(outcomes).toEqual(new Set([true, false]));
  });

  it('is refused when a block of an attachment is zeroed, although its checksum holds', async () => {
    const file = readFileSync(await writeSample());
    const [block] = findBlocks(file)
      .filter((data) => data.length === 8176)
      .slice(-1);
    if (!block) throw new Error('The attachment is missing');
    const start = block.byteOffset - file.byteOffset;
    // Clears the 8176 bytes of data and the 16 of the trailer. The checksum of zeros is zero, so
    // it matches, and another check has to notice the damage.
    writeFileSync(path, file.fill(0, start, start + 8192));
    expect(readEverything().value).toMatchObject({ code: 'PARSE_PST_FILE_DAMAGED' });
  });

  it('is refused when a table repeats one block of rows a million times', async () => {
    // Two index blocks of 1021 ids each are filled exactly. The test rebuilds them below as its
    // two levels.
    const source = memorySource(Buffer.alloc(2 * 1021 * 8176));
    const to = Array.from({ length: 400 }, () => ({ emailAddress: 'a@example.com' }));
    await writeTestPst(path, { Inbox: [{ to, attachments: [{ kind: 'ordinary', source }] }] });
    const file = readFileSync(path);
    const blocks = findBlocks(file);
    // The trailer takes the last 16 bytes of the block, with the checksum at 4 and the id at 8.
    const trailerOf = (data: Buffer) =>
      data.byteOffset - file.byteOffset + Math.ceil((data.length + 16) / 64) * 64 - 16;
    const idOf = (data: Buffer) => file.subarray(trailerOf(data) + 8, trailerOf(data) + 16);
    const seal = (data: Buffer) => file.writeUInt32LE(computePstCrc32(data), trailerOf(data) + 4);
    const trees = blocks.filter((data) => idOf(data).readUInt8(0) & 2 && data[0] === 1);
    const [top, bottom] = trees.filter((data) => data.readUInt16LE(2) === 1021);
    const small = trees.filter((data) => data[1] === 1 && data.readUInt16LE(2) === 3);
    // Picks the index of the recipient rows: three blocks that are not all full.
    const rows = small.find((data) => data.readUInt32LE(4) < 3 * 8176);
    if (!top || !bottom || !rows) throw new Error('The file has another shape');
    // Index blocks are stored unencoded and can be edited directly. All 1021 ids now name the
    // first block of rows.
    seal(bottom.fill(rows.subarray(8, 16), 8));
    // Turns the other index into a second level whose 1021 ids all name the bottom one, which
    // makes 1021 * 1021 = 1,042,441 references to the same rows.
    seal(top.fill(2, 1, 2).fill(idOf(bottom), 8));
    // Points the table at the new top by replacing the id of its old index wherever a subnode
    // block names it. The checksums are renewed so that the size, not a mismatch, causes the
    // refusal.
    for (const subnodes of blocks.filter((data) => idOf(data).readUInt8(0) & 2 && data[0] === 2)) {
      const position = subnodes.indexOf(idOf(rows));
      if (position >= 0) idOf(top).copy(subnodes, position);
      seal(subnodes);
    }
    writeFileSync(path, file);
    expect(readEverything().value).toMatchObject({
      reason: 'The file describes far more data than it holds',
    });
  });

  // The row index of a folder's list of mails pairs the id of each with its position.
  const rowIndex = hex('040001000000000024000100');
  const name = Buffer.from('Travel', 'utf16le');
  // A folder whose name cannot be read is listed under its node id, here 32930 (0x80a2). The last
  // row names the same bytes twice, because the name is stored in two places and each call damages
  // one.
  it.each([
    ['list of mails', [rowIndex], 'Travel'],
    ['name', [name], '32930'],
    ["name and its parent's list of folders", [name, name], '32930'],
  ])('keeps all mail of a folder without its %s', async (_, needles, expectedName) => {
    await writeTestPst(path, { A: [], 'A/Travel': numbered(3) });
    for (const needle of needles) patchPstData(path, needle, hex('ffff'), { isDamage: true });
    const { folders, readRange } = open();
    expect(folders.map((folder) => folder.name)).toEqual(['Deleted Items', 'A', expectedName]);
    const { mailList } = readRange(expectedName);
    expect(mailList.map(({ subject }) => subject)).toEqual(['#0', '#1', '#2']);
  });
});
