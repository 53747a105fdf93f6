/*
 * Exercises the preparation of outgoing mail: swapping the desktop's image URIs for inline
 * resources, refusing URIs without a valid signature, embedding preview images, and following
 * draft ids across saves. The transform under test uses the real fetcher on top of a stubbed mail
 * lookup, so lookup errors pass through both.
 */
import { ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { buildDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { buildSignedAttachmentUri } from '../attachment/attachmentSignature.ts';
import {
  createCoreApiEmbeddedAttachmentFetcher,
  createDraftIds,
  createMailSendSaveTransform,
  processHtmlMailData,
} from './index.ts';

const transform = createMailSendSaveTransform(
  'me',
  createCoreApiEmbeddedAttachmentFetcher({
    // Only 'old' exists, and it answers with the item id 'new', so that a test can tell which of
    // the two ends up in the entry.
    getMailData: async (mailId) =>
      ok(
        mailId === 'old'
          ? { itemId: 'new', resourceList: [{ id: '1', name: 'a.png', size: 3 }] }
          : undefined,
      ),
  }),
);
const image = (mailId: string, attachmentId: string) =>
  `<img src="${buildSignedAttachmentUri({ accountId: 'me', mailId, attachmentId, name: 'a.png' })}">`;

it('attaches a repeated image once, and drops resources that the body no longer shows', async () => {
  const body = `${image('old', '1').repeat(2)}<img src="cid:kept">`;
  const sent = unwrap(
    await transform({
      html: true,
      body,
      resourceList: [{ contentId: 'kept' }, { contentId: 'deleted' }],
    }),
  );
  expect(sent.resourceList).toMatchObject([
    { contentId: 'kept' },
    { objectId: 'new', attachmentId: '1' },
  ]);
  // Both copies of the image point to the one resource that was added, and the existing `cid:`
  // link is left alone.
  expect(sent.body).toBe(
    `${`<img src="cid:${sent.resourceList?.[1]?.contentId}">`.repeat(2)}<img src="cid:kept">`,
  );
  // The same sources as CSS backgrounds must be rewritten too; 36 is the length of a UUID in text
  // form.
  const background = body.replaceAll(/<img src="([^"]*)">/g, '<p style="background:url($1)">');
  expect(unwrap(await transform({ html: true, body: background })).body).toMatch(
    /^(<p style="background:url\(cid:[\da-f-]{36}\)">){2}<p style="background:url\(cid:kept\)">$/,
  );
  // A plain text mail keeps its body untouched, URIs included, but loses its resources.
  expect(unwrap(await transform({ html: false, body, resourceList: [{}] }))).toEqual({
    html: false,
    body,
    resourceList: [],
  });
});

it('sends no picture that a mail or a web page names by itself', async () => {
  const reference = { accountId: 'me', mailId: 'old', attachmentId: '1', name: 'a.png' };
  const unsigned = buildDownloadAttachmentSchemeUri(reference);
  // The signature was made for attachment 1, so it no longer fits once the URI names attachment 2.
  const ofAnother = buildSignedAttachmentUri(reference).replace('attachmentId=1', 'attachmentId=2');
  const body = [unsigned, ofAnother, `${unsigned}&signature=x`]
    .map((src) => `<img src="${src}">`)
    .join('');
  const sent = unwrap(await transform({ html: true, body }));
  // An empty replacement drops the `src` attribute but keeps the tag, and the mail is still sent.
  expect(sent).toMatchObject({ body: '<img >'.repeat(3), resourceList: [] });
});

it.each([
  [image('gone', '1'), 'ATTACHMENT_EMBEDDED_MAIL_NOT_FOUND'],
  [image('old', '2'), 'ATTACHMENT_EMBEDDED_RESOURCE_NOT_FOUND'],
])('does not send %s', async (body, code) => {
  expect((await transform({ html: true, body })).value).toMatchObject({ code });
});

it.each([
  [' /attachment/downloadex?f=up&n=a&t=2&m=me', [{ tempUrl: 'up', fileName: 'a', size: 0 }]],
  [
    '/attachment/downloadex?f=1&n=a&t=1&m=mail',
    [{ attachmentId: '1', objectId: 'mail', objectType: 'mail' }],
  ],
  ['/attachment/downloadex?f=1&n=a&t=1', []],
  ['/attachment/downloadex?f=1&n=a&t=corvane_mt_calendar&m=event', []],
  ['/attachment/downloadex?f=1&f=2&n=a&t=2', []],
  ['https://host/attachment/downloadex?f=1&n=a&t=2', []],
])('embeds the preview image "%s" as %j', (src, resources) => {
  // Where no resource results, the body must keep its source exactly as it was.
  const { body, resourceList } = processHtmlMailData({
    mailData: { html: true, body: `<img src="${src}">` },
  });
  expect(resourceList).toMatchObject(resources);
  expect(body).toBe(`<img src="${resourceList?.[0] ? `cid:${resourceList[0].contentId}` : src}">`);
});

it('follows a draft to its newest id, whatever order the saves complete in', async () => {
  const ids = createDraftIds();
  const late = Promise.withResolvers<ReturnType<typeof saved>>();
  const saved = (mailId: string) => ok({ data: { mailId } });
  const noteSave = (from: string, to: string) => ids.noteSave(from, Promise.resolve(saved(to)));
  // This save starts first but is answered last, so its response must not replace the mapping from
  // 'a' to 'b'.
  ids.noteSave('a', late.promise);
  noteSave('a', 'b');
  await Promise.resolve();
  late.resolve(saved('late'));
  await ids.waitForLatestMailIds(['a']);
  noteSave('b', 'c');
  // Closes a ring from 'a' over 'b' and 'c' back to 'a'. The search stops before an id it has
  // visited, hence 'c' when starting from 'a'; 'x' was never saved and stays itself.
  noteSave('c', 'a');
  expect(await ids.waitForLatestMailIds(['a', 'x'])).toEqual(['c', 'x']);

  // With the three mappings above, 998 more make 1001, one over the limit, so the oldest, that of
  // 'a', is dropped. Then 'a' leads nowhere, and 'b' still leads over 'c' to 'a'.
  for (let index = 0; index < 998; index += 1) noteSave(`${index}`, 'x');
  await ids.waitForLatestMailIds(['997']);
  expect([ids.getLatestMailId('a'), ids.getLatestMailId('b')]).toEqual(['a', 'a']);
});
