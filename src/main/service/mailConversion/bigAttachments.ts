import type { CoreApiMail } from 'corvane-incremental-sync';
import type { BigAttachmentEntry } from 'corvane-request-routes';
import { descendantsOf, getAttribute, parseHtml } from './htmlElements.ts';

const blockClass = '__tervix__bigattach';

/** The big attachments that the body really links to, in a block written by the service. */
export function resolveBigAttachmentsFromBody(mail: CoreApiMail): BigAttachmentEntry[] {
  const links = new Set(
    descendantsOf(parseHtml(mail.bodyHTML ?? ''))
      .filter((element) => getAttribute(element, 'class')?.split(/\s+/).includes(blockClass))
      .flatMap(descendantsOf)
      .map((element) => getAttribute(element, 'href')),
  );
  return (mail.bigAttachList ?? []).filter(
    ({ downloadUrl }) => downloadUrl && links.has(downloadUrl),
  );
}
