/*
 * Checks how mail records become PST messages, mostly by converting a small partial mail and
 * comparing selected fields. The helpers build the mail, its resources and the Content-IDs
 * expected for them. No attachment is opened, so the sources can be empty streams. The image type
 * lookup is tested directly at the end.
 */
import { ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { expect, it } from 'vitest';
import { getInlineImageMimeType } from './prepareInlineResources.ts';
import { toPstMessage } from './toPstMessage.ts';

async function* noChunks() {
  yield* [];
}

/**
 * The default sender comes before the fields, so a case can replace it, even with null.
 */
const convert = (fields: Partial<CoreApiMail>) =>
  toPstMessage({ from: { address: 'a@x' }, ...fields } as CoreApiMail, (_mail, { size }) => ({
    byteLength: size,
    open: async () => ok(noChunks()),
  }));

const resource = (name: string, contentId: string) => ({ id: name, name, contentId, size: 1 });
/**
 * The number is the position in the resource list plus one.
 */
const newId = (number: number) => `inline-${number}@export.corvane.invalid`;

const revision = (sequence: number, body: string) => ({ sequence, body });
/**
 * Two revisions share the highest sequence, and the first of them has to win.
 */
const eventList = [revision(1, 'old'), revision(3, 'new'), revision(3, 'repeat')];
const calendar = { method: 'REQUEST', event: {}, eventList };

// The first case has an empty HTML body, a plain text and an invitation: the plain text keeps the
// invitation's body from being used. Without either body, the second case takes it from the
// calendar.
it.each([
  [
    { bodyHTML: '', bodyPlain: 'a\0b', calendar },
    { htmlBody: undefined, textBody: 'ab' },
  ],
  [{ calendar }, { htmlBody: 'new', textBody: undefined, subject: '' }],
  [{ priority: 1 }, { importance: 'high', sentAt: undefined }],
  [
    { priority: 2, date: 5 },
    { importance: 'normal', sentAt: new Date(5), receivedAt: new Date(5) },
  ],
  [{ date: Date.parse('0001-01-01T00:00Z') }, { sentAt: undefined, receivedAt: undefined }],
  [{ sender: { alias: 'S', address: 's@x' } }, { sender: { name: 'S', emailAddress: 's@x' } }],
  [
    JSON.parse('{ "from": null, "attachList": [{ "name": null, "size": 1 }] }'),
    { from: undefined, attachments: [{ filename: undefined }] },
  ],
])('converts %j', (mail, expected) => {
  expect(convert(mail)).toMatchObject(expected);
});

it('declares the charset in which the HTML is written', () => {
  // Covers both forms of the declaration. The `charset=x` at the end is text outside a tag and has
  // to stay.
  const bodyHTML =
    '<meta charset=koi8-r><meta http-equiv="Content-Type" content="text/html; charset=gb2312"><p>charset=x';
  expect(convert({ bodyHTML }).htmlBody).toBe(
    '<meta charset=utf-8><meta http-equiv="Content-Type" content="text/html; charset=utf-8"><p>charset=x',
  );
});

it('renames the images that the body shows, and attaches the other resources', () => {
  // `logo` matches `LOGO`, the second resource, so both references get number 2. `doc` is found
  // but is no image, and `logo2` matches nothing, so these two stay.
  const { htmlBody, attachments } = convert({
    bodyHTML: '<a href="cid:doc"><img src="CID:<Logo>"><img src=cid:logo><img src="cid:logo2">',
    attachList: [resource('first.png', 'x')],
    resourceList: [resource('a.pdf', 'doc'), resource('b.png', 'LOGO'), resource('c.png', 'c')],
  });
  expect(htmlBody).toBe(
    `<a href="cid:doc"><img src="cid:${newId(2)}"><img src=cid:${newId(2)}><img src="cid:logo2">`,
  );
  // `first.png` is an image too, but comes from the attachment list, which is not searched for
  // inline images.
  expect(attachments).toMatchObject([
    { kind: 'ordinary', filename: 'first.png' },
    { kind: 'ordinary', filename: 'a.pdf' },
    { kind: 'inline-image', filename: 'b.png', contentId: newId(2), mimeType: 'image/png' },
    { kind: 'ordinary', filename: 'c.png' },
  ]);
});

it('requests files and pictures with the headers that mark them as encrypted', () => {
  const extHeaders = { 'x-tervix-attachment-crypto-key-id': '0' };
  const requested: unknown[] = [];
  const mail = {
    attachList: [{ ...resource('a.pdf', ''), extHeaders }],
    resourceList: [{ ...resource('b.png', 'b'), extHeaders }],
  };
  toPstMessage(mail as Partial<CoreApiMail> as CoreApiMail, (_mail, attachment) => {
    requested.push(attachment.extHeaders);
    return { byteLength: 1, open: async () => ok(noChunks()) };
  });
  expect(requested).toEqual([extHeaders, extHeaders]);
});

it('keeps the images of a mail apart that was exported before', () => {
  // The two old ids are each other's new ones. Replacing one after the other would turn both
  // references into the same id.
  const { htmlBody } = convert({
    bodyHTML: `cid:${newId(2)} cid:${newId(1)}`,
    resourceList: [resource('a.png', newId(2)), resource('b.png', newId(1))],
  });
  expect(htmlBody).toBe(`cid:${newId(1)} cid:${newId(2)}`);
});

it.each([
  ['a.JPG', 'image/jpeg'],
  ['a.avci', 'image/avci'],
  ['png', 'image/png'],
  ['a.png/', 'image/png'],
  ['a/.png', undefined],
  ['a.png.', undefined],
  ['a.pdf', undefined],
])('finds the image type of %s', (name, type) => {
  // The name is matched with `x.` before it, so `png` reads as `x.png`. In `a/.png` a slash stands
  // before the last dot, and in `a.png.` nothing follows it, so neither has an extension.
  expect(getInlineImageMimeType(name)).toBe(type);
});
