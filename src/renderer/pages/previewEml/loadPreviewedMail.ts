import { type EitherResult, ok } from 'corvane-err-utils';
import { type ParsedAttachment, type ParsedMail, parseMailFile } from 'corvane-mime';
import { blobToDataUrl } from 'corvane-utils/dom';
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../../norvo.ts';

export interface PreviewedMail {
  mail: ParsedMail;
  /** The data URL of each inline image, by its content id. */
  imageUrls: Map<string, string>;
}

export async function loadPreviewedMail(): Promise<EitherResult<PreviewedMail>> {
  const content = await callBridge(norvo.previewEml.readFile());
  const parsed = content.isErr() ? content : await parseMailFile(new Uint8Array(content.value));
  if (parsed.isErr()) return parsed;
  const mail = parsed.value;
  const images = mail.attachments.filter(({ contentId }) => contentId);
  return ok({ mail, imageUrls: new Map(await Promise.all(images.map(toImageUrl))) });
}

async function toImageUrl({ contentId = '', contentType, data }: ParsedAttachment) {
  const url = await blobToDataUrl(new Blob([data], { type: contentType }));
  return [contentId, url.isOk() ? url.value : ''] as const;
}
