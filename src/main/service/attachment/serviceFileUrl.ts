import { readServiceQuery, readSignedServiceUrl, signServiceUrl } from './attachmentSignature.ts';

/** What a server may take for the path of a file; `downloadexport` is another. */
const filePath = /\/attachment\/+download(?:ex)?(?![a-z])/i;
const mailParameter = /[?&;]c?m=/i;

/** Servers decode paths, also where browsers don't. */
export const decodePercent = (text: string) =>
  text.replace(/%([\da-f]{2})/gi, (_, code: string) =>
    String.fromCharCode(Number.parseInt(code, 16)),
  );

/** The host doesn't count: a service can have several names. */
function parseDownloadUrl(src: string): URL | undefined {
  const url = URL.parse(src.trim(), 'https://service.invalid');
  const isDownload =
    url && /^http/.test(url.protocol) && filePath.test(decodePercent(url.pathname));
  return isDownload ? url : undefined;
}

/** An upload for the mail being written names the user's email address in place of a mail. */
const isUpload = (url: URL) =>
  url.searchParams.getAll('t').join() === '2' &&
  readServiceQuery(url).ownerIds.every((id) => /^[^\s;&=@]+@[^\s;&=@]+$/.test(id));

/** Whether it names a file of a mail or an event, and not an avatar or an upload. */
const namesOwner = (url: URL) => mailParameter.test(decodePercent(url.search)) && !isUpload(url);

/** The text in which a URL stands. */
export interface FileOwner {
  accountId: string;
  /** Undefined for a text that may name all files. */
  ids: ReadonlySet<string> | undefined;
  isEvent?: boolean;
}

/**
 * Signs the URL of a file that belongs to the text in which it stands: a mail, an event or a template.
 * Empty for any other file of the mailbox, and undefined for other URLs.
 */
export function signOwnFileUrl(
  src: string,
  { accountId, ids, isEvent = false }: FileOwner,
): string | undefined {
  const url = parseDownloadUrl(src);
  if (!url || !namesOwner(url)) return url && src;
  const { ownerIds, isOfEvent } = readServiceQuery(url);
  const isOwn =
    isOfEvent === isEvent && ownerIds.length > 0 && ownerIds.every((id) => ids?.has(id));
  return isOwn || !ids ? signServiceUrl(accountId, src, url) : '';
}

/** The URL as it may leave; empty for a file that this client hasn't signed. */
export function releaseFileUrl(src: string, accountId: string): string | undefined {
  const url = parseDownloadUrl(src);
  if (!url || !namesOwner(url)) return url && src;
  return readSignedServiceUrl(accountId, src, url) ?? '';
}

/** Whether it may be the beginning of such a URL, whose end nobody can tell for sure. */
export function startsFileUrl(part: string): boolean {
  const url = parseDownloadUrl(part);
  return url !== undefined && (url.search !== '' || /download(?:ex)?$/i.test(url.pathname));
}
