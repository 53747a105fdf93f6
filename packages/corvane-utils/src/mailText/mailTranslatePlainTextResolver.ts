import { formatSegmentId, type TranslationSegment } from './translationSegment.ts';

export interface PlainTextSegmentation {
  segments: TranslationSegment[];
  /** The whole text with the given translations; a segment without one keeps its own text. */
  applySegments: (translations: ReadonlyMap<string, string>) => string;
}

/** Cuts a plain-text body into paragraphs for translation; the blank lines between them stay. */
export function mailTranslatePlainTextResolver(text: string): PlainTextSegmentation {
  const segments: TranslationSegment[] = [];
  const pieces: (TranslationSegment | string)[] = [];
  let paragraph: string[] = [];
  const endParagraph = () => {
    if (paragraph.length === 0) return;
    const segment = {
      segmentId: formatSegmentId(segments.length + 1),
      contentHtml: paragraph.join('\n'),
    };
    segments.push(segment);
    pieces.push(segment);
    paragraph = [];
  };

  for (const line of text.split('\n')) {
    if (line.trim() !== '') {
      paragraph.push(line);
      continue;
    }
    endParagraph();
    pieces.push(line);
  }
  endParagraph();

  return {
    segments,
    applySegments: (translations) =>
      pieces
        .map((piece) =>
          typeof piece === 'string'
            ? piece
            : (translations.get(piece.segmentId) ?? piece.contentHtml),
        )
        .join('\n'),
  };
}
