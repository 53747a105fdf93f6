import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import { encode } from 'html-entities';
import { type DefaultTreeAdapterTypes, parse } from 'parse5';
import type { MailAttachment } from '../mailbox/Mail.ts';
import { parseMailId } from '../mailbox/mailId.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ComposedAttachment, ComposedMail } from './composedMail.ts';

/** A file in its mail, with the id that the client gave it. */
export interface TakenAttachment extends MailAttachment {
  clientId?: string;
}

/**
 * Finds every file that a composed mail names, and refuses the mail if one is gone. Images that
 * the body loads from the mailbox become resources of the mail itself.
 */
export function takeAttachments(
  mailbox: Mailbox,
  mail: Pick<ComposedMail, 'body' | 'html' | 'attachList' | 'resourceList'>,
  draftId: number | undefined,
): { body: string; attachments: TakenAttachment[] } {
  const images = new Map<string, ComposedAttachment>();
  const embed = (source: string) => {
    // Clients name the service or leave it out.
    const url = URL.parse(source.trim(), 'https://service.example');
    const image = url?.pathname === '/attachment/downloadex' && toImageAttachment(url.searchParams);
    const fileId = image ? findFile(mailbox, image) : undefined;
    if (!image || fileId === undefined) return source;
    const contentId = `${fileId}@image.corvane`;
    images.set(contentId, { ...image, contentId });
    return `cid:${contentId}`;
  };
  const body = mail.html ? replaceImageSources(mail.body, embed) : mail.body;

  const usedIds = new Set<string>();
  const requested = [...mail.attachList, ...(mail.resourceList ?? []), ...images.values()];
  const attachments = requested.map((file) => {
    const fileId = findFile(mailbox, file);
    if (fileId === undefined) {
      throw new ServiceRefusal('attachment.notFound', `The file “${file.fileName}” is gone.`);
    }
    // A file keeps its id from one save to the next, so that clients can keep referring to it.
    const isInDraft = draftId !== undefined && parseMailId(file.objectId ?? '')?.id === draftId;
    let id = (isInDraft && file.attachmentId) || `f${fileId}`;
    while (usedIds.has(id)) id += 'b';
    usedIds.add(id);
    const { clientId, contentId, extHeaders, fileName: name } = file;
    const size = mailbox.files.read(fileId).length;
    return { id, name, size, fileId, contentId, extHeaders, clientId };
  });
  return { body, attachments };
}

/** Only what a browser would load counts, and not a text that looks like it. */
function replaceImageSources(html: string, replace: (source: string) => string): string {
  const edits: { startOffset: number; endOffset: number; source: string }[] = [];
  const pending: DefaultTreeAdapterTypes.Node[] = [parse(html, { sourceCodeLocationInfo: true })];
  for (let node = pending.pop(); node; node = pending.pop()) {
    if ('childNodes' in node) pending.push(...node.childNodes);
    if (node.nodeName !== 'img' || !('attrs' in node)) continue;
    const source = node.attrs.find(({ name }) => name === 'src')?.value;
    const location = node.sourceCodeLocation?.attrs?.src;
    if (source && location) edits.push({ ...location, source });
  }
  // From the end, so that the offsets before an edit stay right.
  return edits
    .sort((a, b) => b.startOffset - a.startOffset)
    .reduce((text, { startOffset, endOffset, source }) => {
      const replaced = replace(source);
      if (replaced === source) return text;
      return `${text.slice(0, startOffset)}src="${encode(replaced)}"${text.slice(endOffset)}`;
    }, html);
}

function toImageAttachment(query: URLSearchParams): ComposedAttachment {
  const place = query.get('f') ?? undefined;
  const isUpload = query.get('t') === '2';
  return {
    fileName: query.get('n') ?? 'image',
    tempUrl: isUpload ? place : undefined,
    objectId: isUpload ? undefined : (query.get('m') ?? undefined),
    objectType: query.get('t') ?? undefined,
    attachmentId: isUpload ? undefined : place,
  };
}

/** The content of an upload, or of a file that a mail or an event holds. */
function findFile(mailbox: Mailbox, requested: ComposedAttachment): number | undefined {
  const { calendar, files, mails } = mailbox;
  const { objectId = '', attachmentId = '', objectType } = requested;
  if (requested.tempUrl) return files.findUpload(requested.tempUrl);
  const isInEvent = objectType === QueryMimeItemsStorageTypes.Calendar;
  const holder = isInEvent ? undefined : parseMailId(objectId);
  const held = holder && mails.byId(holder.id)?.attachments;
  const file = held?.find(({ id }) => id === attachmentId);
  return (file ?? calendar.findAttachment(objectId, attachmentId))?.fileId;
}
