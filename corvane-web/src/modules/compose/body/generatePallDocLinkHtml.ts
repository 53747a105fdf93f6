import { escapeHtmlEntities } from 'corvane-utils';
import { PALL_DOC_LINK_CLASS } from '#web/modules/editor/index.ts';

/**
 * Gives the caret a place outside the link. Never a zero-width character: those make some
 * receiving clients decode the mail with the wrong code page.
 */
const boundary = '\u00a0';

export function generatePallDocLinkHtml(
  links: readonly { url: string; title: string; iconUrl: string }[],
  separator = boundary,
): string {
  const anchors = links.map(
    ({ url, title, iconUrl }) =>
      `<a class="${PALL_DOC_LINK_CLASS}" style="text-decoration: none; margin-right: 2px" href="${escapeHtmlEntities(url)}" target="_blank" contenteditable="false">` +
      `<img style="width: 14px; height: 14px; vertical-align: middle" src="${escapeHtmlEntities(iconUrl)}"> ` +
      `<span style="vertical-align: middle">${escapeHtmlEntities(title)}</span></a>`,
  );
  return boundary + anchors.join(separator) + boundary;
}
