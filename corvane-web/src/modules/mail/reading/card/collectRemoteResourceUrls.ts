import { convertTextToSegments } from 'corvane-utils';
import { convertEmailAndUriToLinks, parseInertHtml } from 'corvane-utils/dom';

/** Leaves out the closing bracket: searching for it took minutes in a few kilobytes of spaces. */
const cssUrlRegExp = /url\(\s*['"]?([^'")]*)/gi;

/** Browsers read backslashes as slashes, and ignore tabs and line breaks inside a URL. */
export const isRemoteAbsoluteUrl = (url: string) =>
  /^(?:(?:https?|ftp):|[/\\]{2})/i.test(url.replace(/[\t\r\n]/g, '').trim());

/**
 * Every URL that this file looks for contains one of these, unless it is written with entities. The
 * test spares the page from parsing megabytes of plain table cells.
 */
const urlHintRegExp = /@|\.[^\s\d]|[/\\]\s*[/\\]|t\s*p\s*(?:s\s*)?:|&(?!(?:nbsp|amp|lt|gt|quot);)/i;

function collectFromHtml(body: string): string[] {
  if (!urlHintRegExp.test(body)) return [];
  const mail = parseInertHtml(body);
  const content = mail.createElement('div');
  while (mail.body.firstChild) content.append(mail.body.firstChild);
  mail.body.append(content);
  convertEmailAndUriToLinks(content);

  const valuesOf = (selector: string, attribute: string) =>
    [...mail.querySelectorAll(selector)].map((element) => element.getAttribute(attribute) ?? '');
  // Tracking pixels often come as background images.
  const backgrounds = valuesOf('[style*="background" i][style*="url(" i]', 'style').flatMap(
    (style) => [...style.matchAll(cssUrlRegExp)].map(([, url = '']) => url.trim()),
  );
  return [...valuesOf('img[src]', 'src'), ...backgrounds, ...valuesOf('a[href]', 'href')];
}

/** The remote URLs that a body would load or link to, with duplicates. */
export function collectRemoteResourceUrls(body: string | undefined, isHtml: boolean): string[] {
  if (!body) return [];
  const urls = isHtml
    ? collectFromHtml(body)
    : convertTextToSegments(body).flatMap((segment) =>
        segment.type === 'link' ? segment.url : [],
      );
  return urls.filter(isRemoteAbsoluteUrl);
}
