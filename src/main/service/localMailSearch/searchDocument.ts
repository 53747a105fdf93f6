import {
  extractAttachmentsToString,
  extractRecipientsToString,
  segmentForIndex as segment,
} from 'corvane-mail-fts-text';
import { type StorageMail, storageMailToCoreApiMail } from '../storage/mailDb/index.ts';
import type { SearchDocument } from './SearchIndex.ts';
import { getAttachmentNames, getSearchableBody } from './searchableFields.ts';

/** Bodies are converted in pieces of at most this many characters, each within a few milliseconds. */
const pieceLength = 6000;

const pieces = new RegExp(
  ['(?=<|$)', '(?=\\s)', ''].map((end) => `[^]{1,${pieceLength}}${end}`).join('|'),
  'g',
);
/**
 * Leaves of a mail's bodies what the index needs. For a long mail this takes a while, so it also runs
 * in another thread, as text: it may use nothing from outside its own body.
 */
export function shortenBodies(row: StorageMail): StorageMail {
  /** The index takes a mail in one piece, which lasts some 30 ms for this much. */
  const longestIndexedBody = 1_000_000;
  /** Long runs that hold no text, and that would turn into text if a piece ended inside them. */
  const invisibleHtml = /<(style|script)\b.*?(?:<\/\1>|$)|<!--.*?(?:-->|$)|;base64,[\w+/=]+/gis;
  const bodyHTML = row.bodyHTML?.replace(invisibleHtml, '').slice(0, longestIndexedBody);
  const bodyPlain = row.bodyPlain?.slice(0, longestIndexedBody);
  return { ...row, bodyHTML: bodyHTML ?? null, bodyPlain: bodyPlain ?? null };
}

/** Prepares a mail for the index. Yields between the pieces of a long body. */
export function* prepareSearchDocument(row: StorageMail): Generator<void, SearchDocument> {
  const { bodyHTML: html, bodyPlain } = shortenBodies(row);
  const source = html || (bodyPlain ?? row.summary ?? '');
  const body: string[] = [];
  for (const [piece] of source.matchAll(pieces)) {
    if (body.length > 0) yield;
    const text = getSearchableBody({ ...row, bodyHTML: html ? piece : null, bodyPlain: piece });
    // A mail with a body that cannot be converted stays findable by its other fields.
    body.push(text.isOk() ? segment(text.value) : '');
  }

  const { from, to = [], cc = [], bcc = [], subject = '' } = storageMailToCoreApiMail(row);
  const people = (list: (typeof from)[]) =>
    extractRecipientsToString(list.map(({ alias, address }) => ({ name: alias, email: address })));
  const attachments = [
    ...getAttachmentNames(row.attachList, 'name'),
    ...getAttachmentNames(row.bigAttachList, 'fileName'),
  ];
  return {
    subject: segment(subject),
    sender: segment(people([from])),
    recipients: segment(people([...to, ...cc, ...bcc])),
    body: body.join(' '),
    attachmentNames: segment(extractAttachmentsToString(attachments)),
  };
}
