import {
  getMailBodyWithQuotes,
  getUserSettingFieldWithDeps,
  htmlToPlain,
  resolveEditorAttachmentUrl,
} from 'corvane-core-sdk';
import { htmlParser } from 'corvane-core-sdk/dom';
import { SignatureDefaultType } from 'corvane-interface';
import { toPeople, toPerson } from 'corvane-spec';
import { isTooComplexToRender } from 'corvane-utils';
import { removeExternalResources, replaceCidWithUrlInHtml } from 'corvane-utils/dom';
import type { InlineResource, MailActionMessage } from '#common/bridge/app.ts';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import { transformImageSrcInHtml } from '#web/modules/editor/index.ts';
import type { QuoteLabels } from './quoteLabels.ts';

/** Small enough to pass as arguments. */
const chunkLength = 0x8000;

export function bufferToBase64(buffer: Uint8Array | ArrayBuffer): string {
  const bytes = buffer instanceof Uint8Array ? buffer : new Uint8Array(buffer);
  let binary = '';
  for (let start = 0; start < bytes.length; start += chunkLength) {
    binary += String.fromCharCode(...bytes.subarray(start, start + chunkLength));
  }
  return btoa(binary);
}

export function replaceCidToDataUrl({
  html,
  inlineResources = [],
}: {
  html: string;
  inlineResources?: readonly InlineResource[];
}): string {
  const cidToUrlMap = new Map(
    inlineResources.map(({ cid, contentType, data }) => [
      cid,
      `data:${contentType};base64,${bufferToBase64(data)}`,
    ]),
  );
  return replaceCidWithUrlInHtml({ html, cidToUrlMap });
}

/**
 * Makes images absolute that the mail names by a path on the service, since neither the editor nor
 * a recipient would find them. Attachments keep their paths: the service embeds those by itself.
 */
function resolveServiceImages(html: string, apiOrigin: string): string {
  return transformImageSrcInHtml(html, (src) => {
    const isOnService = /^\/(?!\/)/.test(src) && !resolveEditorAttachmentUrl(src, apiOrigin);
    return isOnService ? apiOrigin + src : src;
  });
}

/** Builds the body of a reply to, or a forward of, a mail that the service doesn't hold. */
export async function createQuotedMailContent(
  {
    settingsSDK,
    globalConfigSDK,
    accountEndpoint,
  }: Pick<CoreSDK, 'settingsSDK' | 'globalConfigSDK' | 'accountEndpoint'>,
  mail: MailActionMessage,
  labels: QuoteLabels,
): Promise<{ content: string; contentType: 'html' }> {
  const html = mail.body?.bodyHtml;
  const isShownAsText = html !== undefined && isTooComplexToRender(html);
  const bodyHtml = isShownAsText ? undefined : html;
  const bodyText = isShownAsText ? htmlToPlain(html, htmlParser) : (mail.body?.bodyText ?? '');
  const embeddedHtml =
    bodyHtml &&
    replaceCidToDataUrl({
      html: resolveServiceImages(
        htmlParser.parseQuotedMail(bodyHtml).body.html(),
        accountEndpoint.apiOrigin,
      ),
      inlineResources: mail.inlineResources,
    });
  const quotedHtml =
    embeddedHtml && mail.blocksRemoteContent ? removeExternalResources(embeddedHtml) : embeddedHtml;
  const [signature, editorFont] = await Promise.all([
    settingsSDK.getDefaultSignatureContent(SignatureDefaultType.ReplyAndForward),
    getUserSettingFieldWithDeps(globalConfigSDK, 'editorFont'),
  ]);
  const sentAt = Date.parse(mail.sentDateTime ?? '');

  const content = getMailBodyWithQuotes(
    {
      signature: signature.isOk() ? signature.value : undefined,
      quotedMailBody: bodyHtml
        ? { content: quotedHtml ?? '', html: true }
        : { content: bodyText, html: false },
      quotedHeaderInfo: {
        from: mail.from && toPerson(mail.from),
        to: toPeople(mail.toRecipients),
        cc: toPeople(mail.ccRecipients),
        sendTime: Number.isNaN(sentAt) ? '' : labels.formatTime(sentAt),
        subject: mail.subject,
      },
    },
    labels,
    editorFont,
    htmlParser,
  );
  return { content, contentType: 'html' };
}
