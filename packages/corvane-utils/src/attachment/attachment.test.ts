/*
 * Follows an attachment through its download URL, its preview request and the reading of the
 * preview response. Both builders get the same two attachments: a plain one in a mail, and one in
 * an event that is reached through a delegate. So the shared parameters are checked in both
 * outputs.
 */
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { PreviewType } from 'corvane-interface';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  convertPreviewMetaResponseData,
  getPreviewMetaRequestParams,
  resolveAttachmentDownloadUrl,
} from './index.ts';

/**
 * The mail case leaves out `t`, `ce` and `cm`. The space in the name shows that values are
 * encoded.
 */
const attachment = {
  objectId: 'mail1',
  attachmentId: '2',
  owner: 'ann@firma.example',
  fileName: 'Q1 report.pdf',
  objectType: 'mail',
};
/**
 * The upper-case extension goes into `ext` unchanged and sets no `octet`, which is compared with
 * "pdf" exactly.
 */
const delegated = {
  ...attachment,
  fileName: 'report.PDF',
  objectType: 'event',
  clientExtraInfo: { confidentialityDelegate: { owner: 'bob@firma.example', mailId: 'm2' } },
};

it.each([
  [
    attachment,
    'n=Q1%20report.pdf&et=normal&ri=%2Fapp%2FinternalLinks%2FrefreshToken&m=mail1&f=2&e=ann%40firma.example&ext=pdf&octet=1',
  ],
  [
    delegated,
    'n=report.PDF&et=normal&ri=%2Fapp%2FinternalLinks%2FrefreshToken&m=mail1&f=2&e=ann%40firma.example&ce=bob%40firma.example&cm=m2&t=event&ext=PDF',
  ],
])('builds the download URL of an attachment, case %#', (reference, query) => {
  const url = resolveAttachmentDownloadUrl({
    attachment: reference,
    apiHostPrefix: 'https://service.example',
    internalLinkPathPrefix: '/app',
    // Drops undefined values and keeps the record's order, since the expected queries are compared
    // as whole strings.
    paramsSerializer: (params) =>
      Object.entries(params)
        .flatMap(([key, value]) =>
          value === undefined ? [] : `${key}=${encodeURIComponent(value)}`,
        )
        .join('&'),
  });
  expect(url).toBe(`https://service.example/attachment/downloadex?${query}`);
});

describe('the preview of an attachment', () => {
  // One spy serves the whole group, so its calls are cleared before each test; otherwise the
  // counts below would add up.
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  beforeEach(() => log.mockClear());

  it('is requested by the mail that holds it', () => {
    const request = { m: 'mail1', f: '2', e: 'ann@firma.example', js: 2, lang: 'en' };
    // `toEqual` ignores keys that are undefined, so the missing `t`, `ce` and `cm` need no
    // mention.
    expect(getPreviewMetaRequestParams({ attachment, language: 'en' })).toEqual({
      ...request,
      n: 'Q1 report.pdf',
    });
    expect(getPreviewMetaRequestParams({ attachment: delegated, language: 'en' })).toEqual({
      ...request,
      n: 'report.PDF',
      t: 'event',
      ce: 'bob@firma.example',
      cm: 'm2',
    });
  });

  const content = { src: 'https://preview.example/1' };
  // The last column counts logged errors. An unknown type such as "102" is logged once, while a
  // status that says "unsupported" is an expected response and logs nothing.
  it.each([
    [
      { status: '000000', type: '100', content, printEnabled: 1 },
      { type: PreviewType.HTML, htmlSrc: content.src, enablePrint: true },
      0,
    ],
    [
      { status: '000000', type: '101', content, name: 'a.png' },
      { type: PreviewType.Image, name: 'a.png', imageSrc: content.src },
      0,
    ],
    [{ status: '000000', type: '102', content }, { type: PreviewType.Unsupported }, 1],
    [{ status: '200000' }, { type: PreviewType.Unsupported }, 0],
  ])('is described, case %#', (response, description, logged) => {
    expect(convertPreviewMetaResponseData(response)).toEqual(ok(description));
    expect(log).toHaveBeenCalledTimes(logged);
  });

  it.each([
    [undefined, GlobalErrCode.PREVIEW_GET_PREVIEW_META_TIMEOUT],
    [{ status: '200300' }, GlobalErrCode.PREVIEW_GET_PREVIEW_META_ATTACHMENT_TOKEN_EXPIRED],
    [{ status: '999999' }, GlobalErrCode.PREVIEW_GET_PREVIEW_META_FAILED],
  ])('fails with a reason, case %#', (response, code) => {
    expect(convertPreviewMetaResponseData(response).value).toMatchObject({ code });
  });
});
