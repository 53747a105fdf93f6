import type { HtmlParser } from '../body/htmlParser.ts';

/** Tells a mail id from the email address that temporary uploads carry in the same parameter. */
const mailIdPattern = /^[\w:.$=+-]+$/;

/** The ids of the mails whose attachments a body shows as images, including duplicates. */
export function resolveWebMailServerReferenceMailIdsInBody(
  { htmlParser, apiHostPrefix }: { htmlParser: HtmlParser; apiHostPrefix: string },
  html: string,
): string[] {
  const origin = URL.parse(apiHostPrefix)?.origin;
  return htmlParser
    .parse(html)
    .querySelectorAll('img[src]')
    .flatMap((image) => {
      const src = image.getAttribute('src') ?? '';
      const url = URL.parse(src, apiHostPrefix);
      const isOwn = url?.origin === origin && (src.startsWith('/') || URL.canParse(src));
      if (!isOwn || url?.pathname !== '/attachment/downloadex') return [];
      const mailId = url.searchParams.get('m') ?? '';
      return mailIdPattern.test(mailId) ? [mailId] : [];
    });
}
