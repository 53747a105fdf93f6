import { mailTranslatePlainTextResolver, type TranslationSegment } from 'corvane-utils';
import { mailTranslateHtmlResolver } from 'corvane-utils/dom';

export interface TranslatableBody {
  segments: readonly TranslationSegment[];
  renderBody: (translations: ReadonlyMap<string, string>) => string;
}

/**
 * An HTML body stays the marked source for the whole run, and translations are written into the
 * live document: rendering it again for each segment would make the reading position jump.
 */
export function resolveTranslatableBody(source: {
  body: string;
  isHtml: boolean;
  runId: number;
}): TranslatableBody {
  if (!source.isHtml) {
    const { segments, applySegments } = mailTranslatePlainTextResolver(source.body);
    return { segments, renderBody: applySegments };
  }
  const options = { segmentIdPrefix: `r${source.runId}` };
  const { segments, markedHtml } = mailTranslateHtmlResolver(source.body, options);
  return { segments, renderBody: () => markedHtml };
}

export const stripSegmentRunPrefix = (segmentId: string) => segmentId.replace(/^r\d+/, '');
