import { type MailBox, parseMailBoxList, splitMailboxInput } from './mail/index.ts';

export interface MailToUri {
  to: MailBox[];
  cc: MailBox[];
  bcc: MailBox[];
  subject?: string;
  body?: string;
}

/**
 * Reads a mailto link (RFC 6068) into recipients, subject and body. Throws for a text that is no
 * URL or whose path is badly encoded.
 */
export function parseMailToUri(uri: string): MailToUri {
  const { href, search } = new URL(uri);
  const path = /^[^:]*:([^?#]*)/.exec(href)?.[1] ?? '';
  const texts = new URLSearchParams(search);
  // A plus sign stands for a space in a form, but belongs to many an address.
  const addresses = new URLSearchParams(search.replaceAll('+', '%2B'));
  return {
    to: [...readMailBoxes(decodeURIComponent(path)), ...readMailBoxes(addresses.get('to'))],
    cc: readMailBoxes(addresses.get('cc')),
    bcc: readMailBoxes(addresses.get('bcc')),
    subject: texts.get('subject') ?? undefined,
    body: texts.get('body') ?? undefined,
  };
}

/** Keeps what is no address as it stands, so that the writer of the mail sees and fixes it. */
function readMailBoxes(text: string | null): MailBox[] {
  return splitMailboxInput(text ?? '').flatMap(
    (item) => parseMailBoxList(item) ?? [{ addr: item }],
  );
}
