import { expect, it } from 'vitest';
import { htmlParser } from '../../../dom/htmlParser.ts';
import type { ExternalAttachment } from '../attachments/mailAttachment.ts';
import { getExternalAttachmentEmbedToMailBodyTransformerFromExtensions } from './extensionTransformers.ts';
import { getExternalAttachmentWithHtmlTransformer } from './externalAttachments.ts';
import { resolveWebMailServerReferenceMailIdsInBody } from './referenceMailIds.ts';

const transformerOfApps = getExternalAttachmentEmbedToMailBodyTransformerFromExtensions(
  ['docs', 'files'].map((extensionId) => ({
    extensionId,
    extension: {
      attachments: {
        externalAttachment: {
          embedToMailBody: {
            getListLabel: ({ i18n }) => `<${extensionId} ${i18n.getAppLanguage()}>`,
            getListDescription: () => '',
            data2Html: () => '<b>row</b>',
          },
        },
      },
    },
  })),
  () => 'tlh',
);
const {
  embedExternalAttachmentsInMailBody: embed,
  extractExternalAttachmentsFromMailBody: extract,
} = getExternalAttachmentWithHtmlTransformer({ transformerOfApps, htmlParser });

const attachment = (appId: string): ExternalAttachment => {
  return {
    type: 4,
    id: 'id',
    appId,
    filename: `"${appId}" <1>.txt`,
    size: 7,
    payload: '{"a":"&"}',
  };
};

it('embeds one block per app in extension order, and extracts them again', () => {
  const mailBody = '<style>p{color:red}</style><P>text';
  expect(embed({ attachments: [], mailBody })).toBe(mailBody);

  const embedded = embed({ attachments: ['files', 'unknown', 'docs'].map(attachment), mailBody });
  expect(htmlParser.parse(embedded).body.text()).toBe('text<docs en>row<files en>row');
  expect(extract(embedded)).toEqual({
    attachments: ['docs', 'files'].map((app) => ({ ...attachment(app), id: expect.any(String) })),
    mailBody: '<html><head><style>p{color:red}</style></head><body><p>text</p></body></html>',
  });
});

it.each(['data-external-attachment-count="2"', ''])(
  'keeps a block with an unreadable row (%s)',
  (count) => {
    const row = (size: number) =>
      `<div data-external-attachment-filename="a" data-external-attachment-size="${size}" data-external-attachment-payload="p">size ${size}</div>`;
    const { attachments, mailBody } = extract(
      `<div id="corvane_external_attachments_app_container_docs" ${count}>${row(1)}${row(0)}</div>`,
    );
    expect(attachments).toHaveLength(1);
    expect(htmlParser.parse(mailBody).body.text()).toBe('size 0');
  },
);

it('finds referenced mails only on the origin of the account', () => {
  const apiHostPrefix = 'https://mail.example';
  const body = [
    '/attachment/downloadex?m=a-1',
    'https://mail.example/attachment/downloadex?m=a-2',
    '//other.example/attachment/downloadex?m=b-1',
    'https://mail.example.other.example/attachment/downloadex?m=b-2',
    '/attachment/download?m=b-3',
    '/attachment/downloadex?m=me@mail.example',
  ].map((src) => `<img src="${src}">`);
  expect(
    resolveWebMailServerReferenceMailIdsInBody({ htmlParser, apiHostPrefix }, body.join('')),
  ).toEqual(['a-1', 'a-2']);
});
