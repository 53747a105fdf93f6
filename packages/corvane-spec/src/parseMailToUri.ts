import { type MailBox, parseMailBoxList, splitMailboxInput } from './mail/index.ts';

export interface MailToUri {
  to: MailBox[];
  cc: MailBox[];
  bcc: MailBox[];
  subject?: string;
  body?: string;
  /**
   * The names of the files that other programs want attached. Any web page can write such a link, so
   * nothing else of their paths may be used.
   */
  fileNames?: string[];
}

const maxFileCount = 100;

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
    fileNames: readFileNames([...addresses.getAll('attach'), ...addresses.getAll('attachment')]),
  };
}

/** Of paths and `file:` URLs, some of which stand in quotation marks. */
function readFileNames(files: readonly string[]): string[] | undefined {
  const names = files.slice(0, maxFileCount).flatMap((file) => {
    const path = file.replace(/^(['"])(.*)\1$/s, '$2');
    const name = path.replace(/^.*[\\/]/s, '');
    return (/^file:/i.test(path) ? decodeName(name) : name) || [];
  });
  return names.length > 0 ? names : undefined;
}

function decodeName(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Keeps what is no address as it stands, so that the writer of the mail sees and fixes it. */
function readMailBoxes(text: string | null): MailBox[] {
  return splitMailboxInput(text ?? '').flatMap(
    (item) => parseMailBoxList(item) ?? [{ addr: item }],
  );
}
