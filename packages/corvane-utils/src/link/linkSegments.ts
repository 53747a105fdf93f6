import { detectLinks, isAllowedScheme } from './linkDetector.ts';

/** A stretch of a text; the contents of all segments, joined, are the text. */
export type LinkSegment =
  { type: 'text'; content: string } | { type: 'link'; content: string; url: string };

/** Splits a text into plain stretches and links. */
export function parseTextToLinkSegments(text: string): LinkSegment[] {
  const segments: LinkSegment[] = [];
  let position = 0;
  const addText = (end: number) => {
    if (end > position) segments.push({ type: 'text', content: text.slice(position, end) });
    position = end;
  };

  for (const { index, text: content, url } of detectLinks(text)) {
    addText(index);
    if (isAllowedScheme(url)) {
      segments.push({ type: 'link', content, url });
      position += content.length;
    } else {
      addText(index + content.length);
    }
  }
  addText(text.length);
  return segments;
}

/** Splits a text into plain stretches and links. */
export const convertTextToSegments = parseTextToLinkSegments;
