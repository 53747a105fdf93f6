/** A piece of a mail body that is translated on its own. */
export interface TranslationSegment {
  segmentId: string;
  /** The inner HTML of the segment's host, or the plain text of a plain-text body's paragraph. */
  contentHtml: string;
}

/**
 * The id of the segment at a 1-based position. A prefix stands in front of the id that the same
 * position has without one, so taking it off again returns that id.
 */
export function formatSegmentId(position: number, prefix = ''): string {
  return `${prefix}s${position}`;
}
