/*
 * Runs the mail conversions on small hand-made mails and compares the fields that pages get. One
 * shared converter is set up with fake account data, and a helper fills in the fields that a case
 * leaves out. Most body and field cases first go through a storage row and back, so they also fail
 * if storing loses something the conversion needs. Calendars, big attachments and conversation
 * summaries are tested by calling their functions directly.
 */
import type { CoreApiMail } from 'corvane-incremental-sync';
import { expect, it, vi } from 'vitest';
import { createTranslation } from '../../utils/translation.ts';
import { buildSignedAttachmentUri } from '../attachment/attachmentSignature.ts';
import { transformCoreApiMailData } from '../mailCache/applyMailItem.ts';
import { coreApiMailToStorageMail, storageMailToCoreApiMail } from '../storage/mailDb/index.ts';
import { resolveBigAttachmentsFromBody } from './bigAttachments.ts';
import { CoreApiMailUtils } from './CoreApiMailUtils.ts';
import { convertCalendar, getDurationSeconds } from './convertCalendar.ts';
import { transformSession } from './transformSession.ts';

const converter = new CoreApiMailUtils({
  accountId: 'me@x',
  owner: 'me@x',
  streamUrlBase: 'https://stream.example/',
  // Only this address counts as the user's own, and only postmaster@x as a system sender.
  ownsEmail: (email) => email === 'me@x',
  isSystemSender: (email) => email === 'postmaster@x',
  getAvatarUri: ({ address }) => `avatar:${address}`,
  t: createTranslation('en').t,
  getAttachmentKeyMap: async () => new Map([['k1', { key: 'secret' }]]),
});

/**
 * The fields of a case are spread last, so it can replace the sender or the folder as well.
 */
const mailWith = (fields: Partial<CoreApiMail>) =>
  transformCoreApiMailData({ itemId: 'm', folderId: '2', from: { address: 'ann@x' }, ...fields });

/** Through a stored row, as cached mail travels. */
const convert = (fields: Partial<CoreApiMail>) =>
  converter.convertCoreApiMailToMailData(
    storageMailToCoreApiMail(coreApiMailToStorageMail(mailWith(fields))),
    {
      includeAttachmentEncryptKey: true,
    },
  );

const file = { id: '1', name: 'a b.png', size: 3 };
/**
 * Built by the same function as the converter's links, so the expectations hold whatever the
 * signature looks like.
 */
const signedUri = buildSignedAttachmentUri({
  mailId: 'm',
  accountId: 'me@x',
  attachmentId: '1',
  name: 'a b.png',
});
/**
 * An attribute that is rewritten gets its value encoded as HTML, while the text of a style element
 * is inserted raw. The background case therefore expects both forms.
 */
const encodedUri = signedUri.replaceAll('&', '&amp;');
const smime = (algorithm: unknown) => ({
  'x-tervix-smime-body-crypto': JSON.stringify({ algorithm }),
});

// Each row names only the fields it is about, since the comparison ignores others. In the
// scheduled mail, 20:00 UTC on 31 January is 04:00 on 1 February in Shanghai, and month 0 of
// Date.UTC comes out as 1-based, so February is 2. Among the images, cid:C stays because content
// ids are matched by case, and cid:c in the text stays because it is no attribute.
it.each<[string, Partial<CoreApiMail>, object]>([
  [
    'the same envelope sender',
    { mailfrom: 'ann@x' },
    { mailFrom: undefined, from: { name: 'ann', avatarAddr: 'avatar:ann@x' } },
  ],
  ['another envelope sender', { mailfrom: 'bounce@y' }, { mailFrom: 'bounce@y' }],
  ['a reply and a forward', { replied: true, forwarded: true }, { status: 2 }],
  ['an encrypted body', { extData: smime('sm4') }, { endToEndEncrypted: true }],
  ['a signed body', { extData: smime('plain') }, { endToEndEncrypted: false }],
  [
    'an encrypted attachment',
    { attachList: [{ ...file, extHeaders: { 'x-tervix-attachment-crypto-key-id': 'k1' } }] },
    {
      attachList: [{ encryptKey: 'secret', downloadUrl: signedUri, objectId: 'm', owner: 'me@x' }],
    },
  ],
  [
    'a confidential attachment',
    {
      attachList: [file],
      extendHeaders: { 'x-tervix-confidentiality-identity': 'i' },
      confidentialOwner: 'ann@x',
      confidentialOwnerMailId: 'hers',
    },
    {
      attachList: [
        {
          objectId: 'hers',
          owner: 'ann@x',
          clientExtraInfo: { confidentialityDelegate: { mailId: 'm', owner: 'me@x' } },
        },
      ],
    },
  ],
  [
    'inline images',
    {
      bodyHTML: "cid:c<IMG SRC='cid:c' id=a><img src=cid:C>",
      resourceList: [{ ...file, contentId: 'c' }],
    },
    { body: `cid:c<IMG src="${encodedUri}" id=a><img src=cid:C>` },
  ],
  [
    'inline backgrounds',
    {
      bodyHTML:
        "<style>a{content:'cid'}td{background:url( cid:c )}</style><table background=cid:c><p style='top:0;background:url(\"cid:c\")'>",
      resourceList: [{ ...file, contentId: 'c' }],
    },
    {
      body: `<style>a{content:'cid'}td{background:url( ${signedUri} )}</style><table background="${encodedUri}"><p style="top:0;background:url(&quot;${encodedUri}&quot;)">`,
    },
  ],
  [
    'a scheduled time',
    {
      isTimingSend: '1',
      extData: { timingSend: { dateTime: Date.UTC(2027, 0, 31, 20), timezone: 'Asia/Shanghai' } },
    },
    { timingSendTime: { y: 2027, m: 2, d: 1, hr: 4, min: 0, sec: 0, tzId: 'Asia/Shanghai' } },
  ],
])('converts a mail with %s', async (_name, fields, expected) => {
  expect(await convert(fields)).toMatchObject(expected);
});

it('leaves out of spam what would load from the web', async () => {
  // Browsers load all three forms: with a scheme, without one, and with backslashes, which they
  // read as slashes. In CSS a backslash starts an escape, so the styles below double it.
  const remote = ['https://t.example/a', '//t.example/a', '\\\\t.example/a'];
  const bodyHTML = remote
    .map(
      (
        url,
      ) => `<img src="${url}" srcset="${url} 2x"><p background="${url}" style="color:red;background:url(${url.replaceAll('\\', '\\\\')})">
        <video poster="${url}"></video><img srcset=" ,,${url} 2x"><a ping="${url}"></a>
        <svg mask="url(${url})"><image xlink:href="${url}"/><animate attributeName="href" values="${url}"/>
        <rect fill="url('${url}#a')"/></svg><style>b{top:url('${url.replaceAll('\\', '\\\\')}')}</style><a href="https://link.example">`,
    )
    .join('');
  const { body = '' } = await convert({ folderId: '3', bodyHTML });
  expect(body).not.toContain('t.example');
  // Each of the three copies holds one harmless colour and one ordinary link, so six matches show
  // that only the loading parts went.
  expect(body.match(/color:red|link\.example/g)).toHaveLength(2 * remote.length);
  // The same body in the default folder comes back unchanged, so the removal depends on the
  // folder.
  expect((await convert({ bodyHTML })).body).toBe(bodyHTML);
});

it('renders action mails with escaped parameters, and keeps the body of malformed ones', async () => {
  // Restores console.error when the test ends, even if an expectation fails.
  using _logged = vi.spyOn(console, 'error').mockReturnValue();
  // The parameters travel as JSON in Base64. The default sender is the one that the converter
  // takes for a system sender.
  const bodyFor = async (json: string, address = 'postmaster@x') =>
    (
      await convert({
        from: { address },
        bodyPlain: 'original',
        extendHeaders: { 'x-tervix-special-mail-param': btoa(json) },
      })
    ).body;

  // Unescaped, this owner would close the attribute and add an element of its own.
  const share = await bodyFor(
    JSON.stringify({ type: 'type_calendar_share', owner: '"><img>', folderId: 7 }),
  );
  expect(share).toContain(
    '<a id="bodyGoAddCalFolder" href="#" _owner="&quot;&gt;&lt;img&gt;" _id="7">Accept</a>',
  );
  expect(share).not.toContain('<img>');
  // The same kind of parameter from an ordinary sender has no effect.
  expect(await bodyFor('{"type":"type_calendar_share"}', 'ann@x')).toBe('original');
  // Seconds since the epoch, made from local time so that the expected text holds in any zone.
  // Month 2 is March, and the output has no leading zeros.
  const $Time$ = `${new Date(2024, 2, 5, 9, 5).getTime() / 1000}`;
  expect(await bodyFor(JSON.stringify({ type: 'type_cellphone_binding', $Time$ }))).toContain(
    '2024-3-5 9:5',
  );
  // Every plain object inherits "constructor", so a careless lookup by type would find something.
  // "null" is valid JSON but holds no fields, and "{" can't be parsed.
  for (const json of ['{"type":"constructor"}', 'null', '{'])
    expect(await bodyFor(json)).toBe('original');
});

it('marks invitations and scheduled mail in list records', () => {
  const timingSend = { dateTime: Date.UTC(2027, 0, 5, 8), timezone: 'Europe/Berlin' };
  // Every row carries a planned time, but only isTimingSend makes it show.
  const toRow = (fields: Partial<CoreApiMail>) =>
    converter.convertCoreApiMailToListItem(mailWith({ extData: { timingSend }, ...fields }));

  expect(toRow({ calendar: { method: 'REQUEST', event: {} } })).toMatchObject({
    calendar: { method: 'REQUEST' },
    timingSendTime: undefined,
  });
  // 08:00 UTC is 09:00 in Berlin in January.
  expect(toRow({ isTimingSend: '1' }).timingSendTime).toMatchObject({ d: 5, hr: 9 });
});

it('converts the times and rules of an invitation in its own zone', () => {
  const dtStart = {
    year: 2027,
    month: 3,
    day: 27,
    hour: 23,
    minute: 0,
    second: 0,
    tzId: 'Europe/Berlin',
  };
  // The last Sunday of the month, as -1 counts from the end.
  const byDayListOfWeek = [{ number: -1, weekday: 'SU' }];
  const rule = {
    tzoffsetFrom: 1,
    tzoffsetTo: 2,
    dtStart,
    recurRuleList: [{ freq: 'YEARLY', byDayListOfWeek }],
  };
  // A count of 0 means no limit. The end of the recurrence, 23:00 UTC on 30 June, is already 1
  // July in Berlin, and the four hours from 23:00 end at 04:00 because 02:00 to 03:00 is skipped.
  const event = {
    dtStart,
    duration: { hour: 4, sign: true },
    rrule: { freq: 'WEEKLY', count: 0, until: Date.UTC(2027, 5, 30, 23), byDayListOfWeek },
    vtimezone: { tzId: 'Europe/Berlin', daylightcList: [rule], standardcList: [rule] },
  };
  expect(convertCalendar({ method: 'REQUEST', event })?.event.time).toMatchObject({
    // The clocks go forward that night.
    end: { y: 2027, m: 3, d: 28, hr: 4, min: 0 },
    recurrenceRule: {
      hasCount: false,
      computedUntil: { y: 2027, m: 7, d: 1 },
      byWeekdayList: [{ weekday: 'SUNDAY' }],
    },
    timeZone: {
      rawWsTimeZone: {
        daylightcList: [
          { tzoffsetTo: '2', recurRuleList: [{ byDayList: [{ number: '-1', weekday: 'SU' }] }] },
        ],
      },
    },
  });
  // Without a sign the duration is negative: 7 × 86,400 seconds.
  expect(getDurationSeconds({ week: 1 })).toBe(-604_800);
});

it('lists only the big attachments that a block of the body links to', () => {
  // The ampersand is written as an entity in the body, so a link matches only after decoding.
  const bigAttachList = ['in', 'out'].map((fileName) => ({
    fileName,
    size: 1,
    downloadUrl: `https://d/?a&${fileName}`,
  }));
  const bodyHTML =
    '<div class="x __tervix__bigattach"><a href="https://d/?a&amp;in"></a></div><a href="https://d/?a&amp;out"></a>';
  expect(resolveBigAttachmentsFromBody(mailWith({ bodyHTML, bigAttachList }))).toEqual(
    bigAttachList.slice(0, 1),
  );
});

// Each mail is written as its folder id and its state, and this text is also its summary. By the
// outcomes, 1 holds sent mail, 3 spam, 5 drafts and 6 deleted mail. Drafts still count towards the
// total, even where they are not previewed.
it.each([
  {
    name: 'the newest mail',
    mails: ['1 read', '2 read'],
    listed: '2',
    summary: '1 read',
    count: 2,
  },
  {
    name: 'a received one if any is unread',
    mails: ['1 read', '2 new'],
    listed: '2',
    summary: '2 new',
    count: 2,
  },
  {
    name: 'no draft',
    mails: ['5 read', '2 new'],
    listed: '2',
    summary: '2 new',
    count: 2,
  },
  {
    name: 'a draft among drafts',
    mails: ['5 read', '2 read'],
    listed: '5',
    summary: '5 read',
    count: 2,
  },
  { name: 'no deleted one', mails: ['6 new', '2 read'], listed: '2', summary: '2 read', count: 1 },
  { name: 'no spam', mails: ['3 new', '2 read'], listed: '2', summary: '2 read', count: 1 },
  {
    name: 'a deleted one among those',
    mails: ['6 new', '2 read'],
    listed: '6',
    summary: '6 new',
    count: 2,
  },
])('previews $name of a conversation', ({ mails, listed, summary, count }) => {
  const session = {
    sessionId: 's',
    mails: mails.map((text) =>
      mailWith({ summary: text, folderId: text.slice(0, 1), read: text.endsWith('read') }),
    ),
  };
  const row = transformSession(session, listed);
  // In these cases the previewed mail is unread exactly when any counted mail is, so its summary
  // also tells the expected read state.
  expect(row).toMatchObject({ summary, totalCount: count, read: !summary.endsWith('new') });
});
