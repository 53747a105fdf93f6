/*
 * Imports small PST files into real mailboxes and checks what reading them back gives. Each test
 * starts the harness, writes a PST to its temporary root and waits for the import to finish, then
 * asks through the request client, the SDK models or the attachment URIs. The later tests share
 * `importAndOpen`, which imports one mail and returns its detail with helpers that download an
 * attachment or prepare a body for sending. Expected values therefore cover the whole path from
 * the file through the databases to the reader.
 */
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { createPSTMailSDK, type PstMailListRequest } from 'corvane-core-sdk/pst';
import { unwrap } from 'corvane-testing/node';
import type { PstMessage } from 'pst-file-writer';
import { memorySource, patchPstData, writeTestPst } from 'pst-file-writer/testing';
import { expect, it } from 'vitest';
import {
  buildDownloadAttachmentSchemeUri,
  parseDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import { replaceMailBodyCidSrcToEmbeddedAttachmentUri } from '../mailConversion/index.ts';
import { createMailSendSaveTransform } from '../outgoingMail/index.ts';
import { createPstAttachmentHandler, createPstEmbeddedAttachmentFetcher } from './index.ts';
import { startPstMailboxes } from './testing/startPstMailboxes.ts';

const file = (filename: string, content: string) =>
  ({ kind: 'ordinary', filename, source: memorySource(Buffer.from(content)) }) as const;
/**
 * The spread comes first so that `kind` replaces the 'ordinary' that `file` sets.
 */
const image = (contentId: string, content: string) =>
  ({
    ...file('logo.png', content),
    kind: 'inline-image',
    mimeType: 'image/png',
    contentId,
  }) as const;

/**
 * `patch` runs between writing and importing, so the importer already reads the changed bytes.
 */
async function importAndOpen(mail: Partial<PstMessage>, patch?: (path: string) => void) {
  const { root, importMailbox, client, pstDataSource } = await startPstMailboxes();
  const path = await writeTestPst(join(root, 'one.pst'), { Inbox: [mail] });
  patch?.(path);
  const accountId = await importMailbox(path);
  const { mailList } = unwrap(await client.request('PSTMailboxQueryMailList', { accountId }));
  const mailId = mailList[0]?.mailId ?? '';
  const handler = createPstAttachmentHandler(pstDataSource.getMailResource, accountId);
  const fetcher = createPstEmbeddedAttachmentFetcher(pstDataSource.getMailResource);
  return {
    accountId,
    detail: unwrap(await client.request('PSTMailboxGetMailDetail', { accountId, mailId })),
    send: (body?: string) => createMailSendSaveTransform('me@x', fetcher)({ html: true, body }),
    // Takes the same path as a clicked link: the URI is parsed first, then the handler for this
    // account opens the stream.
    async download(uri: string) {
      const { stream } = unwrap(await handler(unwrap(parseDownloadAttachmentSchemeUri(uri))));
      return String(await buffer(stream));
    },
  };
}

it('filters, sorts and searches', async () => {
  const { importMailbox, client } = await startPstMailboxes();
  // Takes day and time in UTC: '01T23:00:00.000' becomes 2024-03-01T23:00:00.000Z.
  const at = (time: string) => ({ receivedAt: new Date(`2024-03-${time}Z`) });
  const accountId = await importMailbox({
    Inbox: [
      { subject: 'a', ...at('01T22:59:59.999'), textBody: "It's written in C++", isRead: true },
      { subject: 'b', ...at('01T23:00:00.000'), from: { emailAddress: 'bob@example.com' } },
      { subject: 'c', ...at('02T22:59:59.999'), attachments: [file('Budget.xlsx', '1')] },
    ],
    Old: [
      { subject: 'd', ...at('02T23:00:00.000'), htmlBody: '<p>财务报告 for <b>Zürich</b></p>' },
      { subject: 'e', ...at('03T00:00:00.000'), htmlBody: `deep ${'<div>'.repeat(20_000)}` },
    ],
  });
  const folders = unwrap(await client.request('PSTMailboxGetMailFolderList', { accountId }));
  // In Berlin, one hour ahead of UTC, 2 March lasts from 01T23:00:00.000Z to 02T22:59:59.999Z.
  // Mails b and c sit exactly on these two ends, a and d one millisecond outside. Without a time
  // zone the range is expected to have no effect.
  const day = { y: 2024, m: 3, d: 2 };
  const dateRange = { start: day, end: day };
  // Each string joins the expected subjects in result order, newest first unless `order` says
  // otherwise. The keywords cover punctuation, a sender address, the start of an attachment name,
  // a missing diacritic and the end of a Chinese word. The last two hold search syntax, which must
  // be taken as text and so find nothing.
  const cases: [Partial<PstMailListRequest>, string][] = [
    [{}, 'edcba'],
    [{ order: 'asc', length: 2 }, 'ab'],
    [{ folderId: folders.find(({ name }) => name === 'Old')?.id }, 'ed'],
    [{ isRead: true }, 'a'],
    [{ hasAttachments: true }, 'c'],
    [{ dateRange, timeZone: { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 } }, 'cb'],
    [{ dateRange }, 'edcba'],
    [{ keyword: "C++ it's" }, 'a'],
    [{ keyword: 'bob@example.com' }, 'b'],
    [{ keyword: 'budg' }, 'c'],
    [{ keyword: 'zurich 报告' }, 'd'],
    [{ keyword: 'deep' }, 'e'],
    [{ keyword: '" OR zurich' }, ''],
    [{ keyword: '*' }, ''],
  ];
  for (const [query, subjects] of cases) {
    const page = unwrap(await client.request('PSTMailboxQueryMailList', { accountId, ...query }));
    expect(page.mailList.map(({ subject }) => subject).join(''), JSON.stringify(query)).toBe(
      subjects,
    );
  }
  // @ts-expect-error: a key of the service
  expect((await client.request('MailSendMail', {})).value).toMatchObject({
    code: 'PST_REQUEST_UNSUPPORTED_API_KEY',
  });
});

it('serves the models of the SDK, paging through mails of one instant without a gap', async () => {
  const { importMailbox, client } = await startPstMailboxes();
  // With one shared instant only the row id can tell the mails apart, so a page cursor made of the
  // date alone would skip or repeat some of them.
  const receivedAt = new Date(0);
  const mails = Array.from({ length: 250 }, (_, n) => ({ subject: String(n), receivedAt }));
  const sdk = createPSTMailSDK(await importMailbox({ b: mails, 'b/A': [{}], c: [] }), client);

  const navigation = sdk.getNavigationRM();
  await navigation.getData();
  // Taken by position, which relies on the name order asserted next: 'A' comes before its own
  // parent 'b'.
  const [nested, top] = navigation.value.folders;
  expect(navigation.value.folders.map(({ name }) => name)).toEqual([
    'A',
    'b',
    'c',
    'Deleted Items',
  ]);
  expect([nested?.parentId, top?.parentId]).toEqual([top?.id, '']);
  // 250 mails in 'b' and one in 'b/A', none of them marked as read.
  expect(navigation.value.totalUnreadCount).toBe(251);

  const list = sdk.getQueryMailListRM({ folderId: top?.id, order: 'asc' });
  await list.reload();
  while (list.value.hasMore) await list.loadMore();
  expect(list.value.mailList.map(({ subject }) => ({ subject, receivedAt }))).toEqual(mails);

  const missing = sdk.getMailDetailRM({ mailId: 'none' });
  await missing.reload();
  expect(missing.value).toMatchObject({
    isLoading: false,
    error: { code: 'MAIL_NOT_FOUND_IN_DB' },
  });
});

it('keeps an image with a numeric content id apart from the file at that position', async () => {
  // So large that another thread reads it.
  const secret = 'secret'.repeat(200_000);
  // The image has content id 1, and secret.txt is at index 1 of the attachments, so mixing up ids
  // and positions would put the text where the picture belongs. The secret has 6 × 200,000 =
  // 1,200,000 bytes, above the 1,000,000 that `createAttachmentDataRepo` still reads on its own
  // thread.
  const { detail, download, send } = await importAndOpen({
    htmlBody: '<img src="cid:1"><img src="cid:">',
    attachments: [image('1', 'picture'), file('secret.txt', secret), file('empty.txt', '')],
  });
  // Only the two files are expected to have a URI here; the inline image is reached through the
  // body.
  const uris = detail.attachments.flatMap((each) => (each.kind === 'binary' ? each.uri : []));
  expect(await Promise.all(uris.map(download))).toEqual([secret, '']);
  expect(unwrap(await send(detail.body.bodyHtml))).toMatchObject({
    body: `<img src="data:image/png;base64,${btoa('picture')}"><img src="cid:">`,
    resourceList: [],
  });
  // Only pictures that a body shows are sent along, not its files.
  expect(unwrap(await send(`<img src="${uris[0]}">`)).body).toBe('<img >');
});

it('answers a mail with a damaged image, which leaves a gap', async () => {
  const mail = { htmlBody: '<p>Hi<img src="cid:1">', attachments: [image('1', 'blue picture')] };
  const { detail, send } = await importAndOpen(mail, (path) =>
    patchPstData(path, Buffer.from('blue picture'), Buffer.from('BLUE'), { isDamage: true }),
  );
  // The text has to survive, while the image may become a GIF data URI, keep its cid or end up
  // with an empty `src`.
  const { body } = unwrap(await send(detail.body.bodyHtml));
  expect(body).toMatch(/^<p>Hi<img src="(data:image\/gif;.*|cid:1)?">$/);
});

it('lets no received mail refer to the files of an imported one', async () => {
  const { accountId, detail } = await importAndOpen({ subject: 'Secret' });
  expect(detail.mailId).toMatch(/^[\da-f-]{36}$/);
  const { mailId } = detail;
  const uri = buildDownloadAttachmentSchemeUri({ accountId, mailId, attachmentId: 'a', name: 'a' });
  // The spellings mean the same to a browser: HTML decodes `&#99;` to c, and URL parsing ignores
  // the leading space, the line break and the case of the scheme.
  for (const src of [uri, uri.replace('c', '&#99;'), uri.replace('cor', ' COR\n')]) {
    const received = { body: `<img src="${src}">`, resourceList: [], accountId: 'x', mailId: '7' };
    expect(replaceMailBodyCidSrcToEmbeddedAttachmentUri(received)).toBe('<img >');
  }
  // CSS reads `\6f ` as o and `\63` as c, with the space ending the escape, and `&bsol;` is HTML
  // for the backslash. Comparing the raw text with the scheme would miss these forms.
  const disguises = ['cor', 'c\\6f r', '\\63\\or', 'c\tor', 'c\\\nor', '&bsol;63 or'];
  for (const url of disguises.map((disguise) => uri.replace('cor', disguise))) {
    const received = {
      body: `<p style="background:url(${url})">`,
      resourceList: [],
      accountId: 'x',
      mailId: '7',
    };
    expect(replaceMailBodyCidSrcToEmbeddedAttachmentUri(received)).toBe(
      '<p style="background:url()">',
    );
  }
});

it.each([
  ['lists a web reference', '07', [{ kind: 'webReference', fileName: 'plan.docx' }]],
  ['leaves out a reference to a local file', '02', []],
])('%s', async (_, method, attachments) => {
  // The two patterns differ in one byte and have the same length, so nothing else in the file
  // moves.
  const methodProperty = (value: string) => Buffer.from(`05370300${value}000000`, 'hex');
  const { detail } = await importAndOpen({ attachments: [file('plan.docx', 'x')] }, (path) =>
    patchPstData(path, methodProperty('01'), methodProperty(method)),
  );
  // `toMatchObject` compares array lengths too, so `[]` passes only if no attachment is listed.
  expect(detail.attachments).toMatchObject(attachments);
});
