/*
 * Runs HTML bodies through the ways in and out of the client and checks which file URLs survive.
 * Small helpers wrap a body in a response or request, pass it through `signOwnFiles`,
 * `releaseFiles` or the conversion of cached mail, and unwrap the result. URLs of another mail's
 * files have to vanish, own files gain a signature on loading and lose it on saving, and unrelated
 * text has to come back unchanged.
 */
import { describe, expect, it } from 'vitest';
import { buildDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { buildSignedAttachmentUri, isSignedAttachmentUri } from '../attachment/index.ts';
import { replaceMailBodyCidSrcToEmbeddedAttachmentUri } from '../mailConversion/index.ts';
import { releaseFiles, signOwnFiles } from './filesInTexts.ts';

const accountId = 'me@x';
/**
 * The helpers below put the body into a record with the id `mine`, so `OTHER` in a result means
 * that this URL got through.
 */
const foreign = '/attachment/downloadex?n=a&m=OTHER&f=1';
/**
 * Unsigned as it stands: loading signs it, while saving it without that step drops it.
 */
const own = '/attachment/downloadex?n=a&m=mine&f=1&e=me%40x';
const upload = '/attachment/downloadex?et=normal&n=b%2C.png&e=me%40x&m=me%40x&f=up&t=2';

/**
 * The record travels as JSON text within the parameter, so `releaseFiles` has to parse it and
 * write it again before the body can be read here.
 */
const saveMail = (body: string): string => {
  const mailJsonData = JSON.stringify({ mailId: 'mine', body });
  return JSON.parse(releaseFiles(accountId, 'MailSaveMail', { mailJsonData }).mailJsonData).body;
};
/**
 * This key is the one for which embedded URIs are turned into URLs of the service instead of being
 * kept.
 */
const saveEvent = (body: string): string => {
  const itemData = JSON.stringify({ id: 'mine', body });
  return JSON.parse(releaseFiles(accountId, 'CalendarSaveCalendarEvent', { itemData }).itemData)
    .body;
};
const loadMail = (body: string) =>
  signOwnFiles(accountId, 'MailLoadSession', { mailList: [{ mailId: 'mine', body }] }).mailList[0]
    ?.body ?? '';
/**
 * This path uses neither `signOwnFiles` nor `releaseFiles`, so the conversion has to drop foreign
 * URLs by itself.
 */
const readCached = (body: string) =>
  replaceMailBodyCidSrcToEmbeddedAttachmentUri({
    body,
    accountId,
    mailId: 'mine',
    resourceList: [],
  });

// Each row spells the reference differently: entities, percent escapes, backslashes, dot segments,
// repeated parameters, `srcset` or CSS. The last two bodies are also valid JSON. Read as JSON, the
// array holds two strings that are harmless apart, and the object has its URL in a key, which
// `mapFields` does not visit. They must therefore be checked as the HTML they are.
describe.each([
  `<img src="${foreign}">`,
  `<img src="/attachment/downloadex?f=1&amp;m=OTHER&amp;n=a">`,
  `<img src=' https://mail.example${foreign}#a'>`,
  `<img src="//user@mail.example:8443${foreign}">`,
  `<img src="attachment/downloadex/a.png?m=OTHER&f=1">`,
  `<img src="\\attachment\\downloadex?m=OTHER&f=1">`,
  `<img src="/x/.././attachment//download?m=OTHER&f=1">`,
  `<img src="/attach&#109;ent/down&Tab;loadex?m=OTHER&f=1">`,
  `<img src="/ATTACHMENT/%64ownload%65x?%6d=OTHER&f=1">`,
  `<img src="/attachment/downloadex?n=a;m=OTHER;f=1">`,
  `<img src="/attachment/downloadex?t=2&t=1&m=OTHER&f=1">`,
  `<img src="/attachment/downloadex?t=2&m=OTHER&f=1">`,
  `<img src="/attachment/downloadex?t=2&m=me@x;m=OTHER&f=1">`,
  `<img src="/attachment/downloadex?m=mine&cm=OTHER&f=1">`,
  `<img src="/attachment/downloadex?m=mine&m=OTHER&f=1">`,
  `<img src="/attachment/downloadex?m=mine&M=OTHER&f=1">`,
  `<img src="/attachment/downloadex?m=mine&f=1;m=OTHER">`,
  `<img src="${own}&m=OTHER&signature=AAAA">`,
  `<img srcset="${foreign} 1x, a.png 2x">`,
  `<img srcset="data:a;base64,AAAA 1x, ${foreign} 2x">`,
  `<table background="${foreign}"><tr><td>`,
  `<video poster="${foreign}"></video>`,
  `<svg><image xlink:href="${foreign}" /></svg>`,
  `<p style="color:red;background:url('${foreign}')">`,
  `<p style="background:url(/attachment/download\\65x?m=OTHER&f=1)">`,
  `<p style="data:a;base64,;background:url(${foreign})">`,
  `<style>p{background:url("${foreign}")}</style>`,
  `["<img alt='","' src=${foreign}>"]`,
  `{"<img src='${foreign}'>":1}`,
])('%s names a file of another mail', (html) => {
  it('is dropped on the way in, and by itself on the way out', () => {
    // The saving helpers get the raw HTML, not the result of loading, so neither direction can
    // rely on the other having removed the URL.
    for (const change of [loadMail, readCached, saveMail, saveEvent]) {
      expect(change(html)).not.toContain('OTHER');
    }
  });
});

it('lets signed files leave under the URLs that the service knows, and uploads', () => {
  for (const html of [`<p>Logo</p><img alt=a src="${own}">`, `<img src="${own}" width="9">`]) {
    const signed = loadMail(html);
    expect(signed).toMatch(/&amp;signature=[\w-]{43}"/);
    // Saving removes the signature again, but the ampersands stay escaped because the tag was
    // rewritten.
    expect(saveMail(signed)).toBe(html.replaceAll('&', '&amp;'));
    expect(saveMail(loadMail(signed))).toBe(saveMail(signed));
    // The signature covers the mail id: with another `m`, the old signature no longer fits and the
    // URL is dropped.
    expect(saveMail(signed.replace('m=mine', 'm=OTHER'))).not.toContain('OTHER');
    // Pages show it under a URI of their own.
    const signature = /signature=([\w-]+)/.exec(signed)?.[1];
    const shown = { accountId, mailId: 'mine', attachmentId: '1', name: 'a', signature };
    // The signature from the HTTP URL also has to fit the URI built from the same account, mail,
    // attachment and name.
    expect(isSignedAttachmentUri(buildDownloadAttachmentSchemeUri(shown), shown)).toBe(true);
  }
  const reference = { accountId, mailId: 'mine', attachmentId: '1', name: 'a' };
  const embedded = `<img src="${buildSignedAttachmentUri(reference).replaceAll('&', '&amp;')}">`;
  // Mail keeps the embedded URI as it is, whereas an event gets the service's URL in its place.
  expect(saveMail(embedded)).toBe(embedded);
  expect(saveEvent(embedded)).toMatch(
    /^<img src="\/attachment\/downloadex\?n=a&amp;.*m=mine&amp;f=1/,
  );
  // The changed id no longer fits the signature, so `releaseUri` returns an empty string. That
  // removes the attribute and leaves the element.
  expect(saveEvent(embedded.replace('mine', 'OTHER'))).toBe('<img >');
  // No record here carries a mail id, yet the file is signed, because the key contains `Signature`
  // and its texts count as the user's own.
  const signature = { signatures: [{ id: 's', content: `<img src="${own}">` }] };
  const loaded = signOwnFiles(accountId, 'SettingGeneralGetSignatureExtList', signature);
  expect(loaded.signatures[0]?.content).toContain('&amp;signature=');
});

it('leaves no URL that takes effect by the removal of another, or where scripts may run', () => {
  const image = `<img src="${foreign}"`;
  // Without scripts, a parser takes the inner `</noscript>` for part of the title. With scripts,
  // the element ends there and the picture after it becomes real, so no `noscript` may remain.
  const hidden = `<noscript><p title="</noscript>${image}>">`;
  for (const change of [loadMail, readCached, saveMail, saveEvent]) {
    // HTML uses the first of several equal attributes, so removing only that one would put the
    // next into effect.
    expect(change(`${image} src="${foreign}" SRC='${foreign}'>`)).not.toMatch(/src=/i);
    expect(change(hidden)).not.toContain('noscript');
  }
});

it('leaves no elements where the HTML is too deep to be checked', () => {
  // The 800 repetitions open 2400 nested tags. The text has to survive, while the picture at the
  // end becomes a space.
  const html = `${'<table><tr><td>'.repeat(800)}Hello<img src="${foreign}">`;
  expect(saveEvent(html)).toMatch(/^<table>.*Hello $/);
});

it('checks a long URL that looks like an embedded file', () => {
  for (const path of ['/attachment', '/attach%6dent', '/attach&#109;ent', '/attach\nment']) {
    // The long run after `;base64,` resembles embedded data, which is skipped elsewhere, but here
    // it is only the path of an ordinary URL.
    const url = `/;base64,${'A'.repeat(10_000)}${path}/downloadex?m=OTHER&f=1`;
    expect(saveMail(`<img src="${url}">`)).toBe('<img >');
  }
});

it('lets nobody claim the files of a mail by its id', () => {
  // The id stands inside the text of the body, which is never parsed on the way in, so it gives no
  // claim to the mail `OTHER`.
  const html = `{"id":"OTHER","a":"<style>p{background:url(${foreign})}</style>"}`;
  expect(loadMail(html)).not.toContain('signature=');
  // Within a record that has a `mailId`, only further `mailId` fields count, so the `id` of this
  // event is ignored.
  const event = { id: 'OTHER', event: { description: `<img src="${foreign}">` } };
  const invitation = signOwnFiles(accountId, 'MailLoadMail', { mailId: 'mine', calendar: event });
  expect(invitation.calendar.event.description).toBe('<img >');

  const loadEvent = (id: string, url: string) => {
    // The occurrence has the id `dinner_1`, but its files are named by the series `dinner`, which
    // only `primaryId` supplies.
    const data = { id: `${id}_1`, primaryId: id, body: `<img src="${url}">` };
    return signOwnFiles(accountId, 'CalendarGetCalendarEventDetail', { data }).data.body;
  };
  const own = '/attachment/downloadex?m=dinner&f=1&t=corvane_mt_calendar';
  expect(loadEvent('dinner', own)).toContain(
    'm=dinner&amp;f=1&amp;t=corvane_mt_calendar&amp;signature=',
  );
  expect(saveEvent(loadEvent('dinner', own))).toBe(`<img src="${own.replaceAll('&', '&amp;')}">`);
  // An event may share its id with a mail. Its signature must not fit once the calendar type is
  // cut from the URL, or it would open the mail's file.
  const claimed = loadEvent('OTHER', own.replace('dinner', 'OTHER'));
  expect(saveMail(claimed.replace('&amp;t=corvane_mt_calendar', ''))).toBe('<img >');
  expect(loadEvent('OTHER', foreign)).toBe('<img >');
  // A type in another case or one followed by a second type does not make the URL a calendar file.
  for (const type of ['&T=corvane_mt_calendar', '&t=corvane_mt_calendar;t=mail']) {
    expect(loadEvent('OTHER', foreign + type)).toBe('<img >');
  }
});

it.each([
  `<img src="${upload}">`,
  '<img src="/attachment/downloadex?t=2&amp;n=a.png&amp;f=up">',
  '<img src="/attachment/downloadex?et=avatar&amp;e=ann%40x&amp;sw=96">',
  `<a href="${foreign}">The contract</a> src="${foreign}"`,
  '<img src="https://forum.example/attachment/download/12?f=3"><p style="background:url(https://x.example/attachment/download/a.png)">',
  '<img src="/attachment/downloadexport?m=1&f=2"><!-- attachment download -->',
  '<img src="data:image/png;base64,AAAA" alt="attachment download">',
  'Say <yes if it is the download, or no if it is the attachment> and a <b if it is b.',
])('changes nothing in %s', (html) => {
  // The comparison is exact, so even bare ampersands must stay unescaped: text with nothing to
  // change may not be serialised anew.
  expect([loadMail(html), readCached(html), saveMail(html), saveEvent(html)]).toEqual(
    new Array(4).fill(html),
  );
});

it('finds URLs beside large embedded pictures, which stay as they are', () => {
  // Different letters make it visible if the two pictures are swapped or one is put back twice.
  const picture = (letter: string) => `<img src="data:image/png;base64,${letter.repeat(20_000)}=">`;
  const html = `${picture('A')}<img src="${own}">${picture('B')}`;
  expect(saveMail(html)).toBe(`${picture('A')}<img >${picture('B')}`);
  expect(saveMail(loadMail(html))).toBe(html.replaceAll('&', '&amp;'));
  expect(saveMail(picture('A') + picture('B'))).toBe(picture('A') + picture('B'));
});

it('keeps the very objects of a request without such URLs', () => {
  // Writing the JSON anew would lose the space after the colon, and `toBe` would also notice a
  // copied array or list.
  const parameters = { data: new Uint8Array(3), list: [{ body: '<p>a</p>' }], json: '{"a": 1}' };
  expect(releaseFiles(accountId, 'AttachmentUploadChunk', parameters)).toBe(parameters);
});
