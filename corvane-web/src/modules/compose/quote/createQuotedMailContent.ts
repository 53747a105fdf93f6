import { getMailBodyWithQuotes, getUserSettingFieldWithDeps } from 'corvane-core-sdk';
import { SignatureDefaultType } from 'corvane-interface';
import { toPeople, toPerson } from 'corvane-spec';
import { replaceCidWithUrlInHtml } from 'corvane-utils/dom';
import type { InlineResource, MailActionMessage } from '#common/bridge/app.ts';
import type { CoreSDK } from '#web/hooks/host/index.ts';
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

/** Builds the body of a reply to, or a forward of, a mail that the service doesn't hold. */
export async function createQuotedMailContent(
  { settingsSDK, globalConfigSDK, deps }: Pick<CoreSDK, 'settingsSDK' | 'globalConfigSDK' | 'deps'>,
  mail: MailActionMessage,
  labels: QuoteLabels,
): Promise<{ content: string; contentType: 'html' }> {
  const { bodyHtml: html, bodyText = '' } = mail.body ?? {};
  const quotedMailBody = html
    ? {
        content: replaceCidToDataUrl({ html, inlineResources: mail.inlineResources }),
        html: true,
        blocksRemoteContent: mail.blocksRemoteContent,
      }
    : { content: bodyText, html: false };
  const [signature, editorFont] = await Promise.all([
    settingsSDK.getDefaultSignatureContent(SignatureDefaultType.ReplyAndForward),
    getUserSettingFieldWithDeps(globalConfigSDK, 'editorFont'),
  ]);
  const sentAt = Date.parse(mail.sentDateTime ?? '');

  const content = getMailBodyWithQuotes(
    {
      signature: signature.isOk() ? signature.value : undefined,
      quotedMailBody,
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
    deps.htmlParser,
  );
  return { content, contentType: 'html' };
}
