import { printProfile, sanitizeHtmlToDocument } from 'corvane-html-sanitizer';
import { processHtmlNbsp } from 'corvane-utils';
import { removeWordSectionStyle } from 'corvane-utils/dom';

/** Sanitises a body and normalises it for paper. Returns a whole document. */
export function processHtmlMailBody({
  html,
  isAllowedCustomImageSrc,
}: {
  html: string;
  isAllowedCustomImageSrc?: (src: string) => boolean;
}): string {
  const profile = { ...printProfile, isAllowedImageSrc: isAllowedCustomImageSrc };
  const { body, documentElement } = sanitizeHtmlToDocument(html, profile);
  body.innerHTML = removeWordSectionStyle(processHtmlNbsp(body.innerHTML));
  // A lazy image below the window never loads, and printing would wait for it.
  for (const image of body.querySelectorAll('img[loading]')) image.removeAttribute('loading');
  return documentElement.outerHTML;
}
