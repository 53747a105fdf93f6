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
const isUpload = (query: URLSearchParams) =>
  query.getAll('t').join() === '2' &&
  readServiceQuery(query).mailIds.every((id) => /^[^\s;&=@]+@[^\s;&=@]+$/.test(id));

/** Whether it names a file of a mail, and not an avatar or an upload. */
const namesMail = ({ search, searchParams }: URL) =>
  mailParameter.test(decodePercent(search)) && !isUpload(searchParams);

/**
 * Signs the URL of a file that belongs to the text in which it stands: a mail, an event or a template
 * with one of `ownerIds`. Empty for any other file of the mailbox, and undefined for other URLs.
 */
export function signOwnFileUrl(
  src: string,
  { accountId, ownerIds }: { accountId: string; ownerIds: ReadonlySet<string> | undefined },
): string | undefined {
  const url = parseDownloadUrl(src);
  if (!url || !namesMail(url)) return url && src;
  const { searchParams: query } = url;
  const { mailIds } = readServiceQuery(query);
  const isOwn = !ownerIds || (mailIds.length > 0 && mailIds.every((id) => ownerIds.has(id)));
  return isOwn ? signServiceUrl(accountId, src, query) : '';
}

/** The URL as it may leave; empty for a file that this client hasn't signed. */
export function releaseFileUrl(src: string, accountId: string): string | undefined {
  const url = parseDownloadUrl(src);
  if (!url || !namesMail(url)) return url && src;
  return readSignedServiceUrl(accountId, src, url.searchParams) ?? '';
}

/** Whether it may be the beginning of such a URL, whose end nobody can tell for sure. */
export function startsFileUrl(part: string): boolean {
  const url = parseDownloadUrl(part);
  return url !== undefined && (url.search !== '' || /download(?:ex)?$/i.test(url.pathname));
}
