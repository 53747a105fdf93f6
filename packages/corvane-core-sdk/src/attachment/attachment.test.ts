/*
 * Checks which addresses count as the account's own attachments, how download URLs are put
 * together, and which requests previews and drafts cause. The first check needs only strings. The
 * others start a test SDK with its own service, whose responses can be replaced and whose received
 * requests can be read back; `await using` disposes of it when the test ends.
 */
import { ok } from 'corvane-err-utils';
import { startTestSdk, unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { buildComposeAttachmentDownloadUrl } from './buildComposeAttachmentDownloadUrl.ts';
import { resolveEditorAttachmentUrl } from './resolveEditorAttachmentUrl.ts';

const origin = 'https://mail.example';
/**
 * Has no owner, so the URL and the preview request fall back to the account's email.
 */
const forwarded = {
  type: 0,
  filename: 'a b.pdf',
  size: 1,
  objectId: 'm',
  objectType: 'mail',
  attachmentId: '1',
} as const;

// The path has to end or go on with a slash after 'download' or 'downloadex', which rules out
// 'downloader'. A blob URL reports the origin of the address inside it, so the protocol has to be
// checked as well.
it.each([
  ['/attachment/download?f=1', true],
  [`${origin}/attachment/downloadex/a.png`, true],
  ['/attachment/downloader', false],
  ['//mail.example/attachment/download', false],
  ['https://other.example/attachment/download', false],
  ['https://me@mail.example/attachment/download', false],
  [`blob:${origin}/attachment/download`, false],
])('treats %s as an own attachment: %s', (src, isOwn) => {
  expect(resolveEditorAttachmentUrl(src, origin) !== undefined).toBe(isOwn);
});

it('builds the download URL of each kind of compose attachment', async () => {
  await using test = await startTestSdk();
  const me = encodeURIComponent(test.email);
  // The encoded form of '/c/internalLinks/refreshToken', where '/c' is the prefix that build
  // passes.
  const ri = 'ri=%2Fc%2FinternalLinks%2FrefreshToken';
  const build = async (attachment: Parameters<typeof buildComposeAttachmentDownloadUrl>[1]) =>
    (
      await buildComposeAttachmentDownloadUrl(test.deps, attachment, {
        internalLinkPathPrefix: '/c',
      })
    ).replace(`${test.service.url}/attachment/`, '');

  // Only a lower-case 'pdf' extension adds octet=1: 'a b.pdf' has it, while 'a.PDF' below keeps
  // ext=PDF and goes without.
  expect(await build(forwarded)).toBe(
    `downloadex?et=normal&${ri}&n=a%20b.pdf&m=m&f=1&e=${me}&ext=pdf&octet=1`,
  );
  expect(await build({ type: 2, filename: 'a.PDF', size: 1, tempUrl: 't' })).toBe(
    `downloadex?et=normal&${ri}&n=a.PDF&e=${me}&m=${me}&f=t&t=2&ext=PDF`,
  );
  const storageType = 'corvane_mt_tempfilespace';
  expect(
    await build({ type: 3, filename: 'a', size: 1, attachmentId: 'i', owner: 'o', storageType }),
  ).toBe(`gdown?${ri}&mt=3&owner=o&itemId=i`);
});

it('requests a preview at most twice', async () => {
  await using test = await startTestSdk();
  const preview = () =>
    test.sdk.attachmentSDK.getPreviewMeta({ attachment: forwarded, language: 'en' });
  // Queues one response for each expected request, in order.
  const respond = (...responses: object[]) => {
    for (const response of responses)
      test.interceptNext('PreviewGetPreviewMeta', () => ok(response));
  };

  // The empty first response causes the second request, which brings the preview. With two empty
  // responses, the call below gives up with a timeout error.
  respond({}, { preview: { status: '200000' } });
  expect(unwrap(await preview())).toEqual({ type: 2 });
  respond({}, {});
  expect((await preview()).value).toMatchObject({ code: 'PREVIEW_GET_PREVIEW_META_TIMEOUT' });
  // Two calls with two attempts each make four requests.
  expect(test.sent('PreviewGetPreviewMeta').map(({ e }) => e)).toEqual(Array(4).fill(test.email));
});

it('has the service attach a resource to a saved draft', async () => {
  await using test = await startTestSdk();
  const { mailSDK, attachmentSDK } = test.sdk;
  const mailJsonData = JSON.stringify({ from: { email: test.email } });
  // The draft has to exist first, as the service attaches the resource to a stored mail.
  const mailId =
    unwrap(await test.client.request('MailSaveMail', { mailJsonData })).data?.mailId ?? '';
  // The attachment request takes the id from the mail's details, not the mailId that saving
  // returned.
  const { id: stableMimeId } = unwrap(await mailSDK.getMailDetailAsync({ mailId }));
  // An address of the test service itself, so the resource doesn't depend on another server.
  const downloadUrl = `${test.service.url}/autoDiscover`;
  const attachmentResourceInfo = { downloadUrl, name: 'services.json', clientId: 'c' };

  unwrap(
    await attachmentSDK.createAttachmentFromResourceUrl({
      stableMimeId,
      userEmail: test.email,
      attachmentResourceInfo,
    }),
  );
  const { attachList } = unwrap(await mailSDK.getMailDetailAsync({ mailId }));
  expect(attachList).toMatchObject([{ fileName: 'services.json' }]);
});
