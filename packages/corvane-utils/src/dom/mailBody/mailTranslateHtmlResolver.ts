import { formatSegmentId, type TranslationSegment } from '../../mailText/index.ts';
import { parseInertHtml, serializeMailDocument } from './inertHtmlDocument.ts';
import { collectSegmentHosts } from './segmentHosts.ts';

/** Marks the element that holds a translation segment with the segment's id. */
export const TRANSLATE_SEGMENT_ATTRIBUTE = 'data-translate-segment';

export interface HtmlSegmentation {
  segments: TranslationSegment[];
  /** The mail's HTML, each segment's host marked with its id. */
  markedHtml: string;
}

/** Cuts a mail's HTML into segments for translation and marks where each of them belongs. */
export function mailTranslateHtmlResolver(
  html: string,
  { segmentIdPrefix }: { segmentIdPrefix?: string } = {},
): HtmlSegmentation {
  const mail = parseInertHtml(html);
  // A mail may carry marks of that name itself; a lookup must find ours alone.
  for (const element of mail.body.querySelectorAll(`[${TRANSLATE_SEGMENT_ATTRIBUTE}]`)) {
    element.removeAttribute(TRANSLATE_SEGMENT_ATTRIBUTE);
  }
  const segments = collectSegmentHosts(mail.body).map((host, index) => {
    const segmentId = formatSegmentId(index + 1, segmentIdPrefix);
    host.setAttribute(TRANSLATE_SEGMENT_ATTRIBUTE, segmentId);
    return { segmentId, contentHtml: host.innerHTML };
  });
  return { segments, markedHtml: serializeMailDocument(mail) };
}
