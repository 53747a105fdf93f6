/*
 * Hands one parsed document to four preprocessors in list order. The document object is passed on
 * and nothing is returned, so callers continue with the same document and find the changes in it.
 */
import { dangerousHrefSanitizer } from './dangerousHrefSanitizer.ts';
import { legacyTableCellPaddingPreprocessor } from './legacyTableCellPadding.ts';
import { looseListContentPreprocessor } from './looseListContent.ts';
import { tableCaptionPreprocessor } from './tableCaptions.ts';

const preprocessors = [
  dangerousHrefSanitizer,
  legacyTableCellPaddingPreprocessor,
  looseListContentPreprocessor,
  tableCaptionPreprocessor,
];

/** Prepares a document for its conversion into the content model. */
export function preprocessHtmlDocumentForRooster(doc: Document): void {
  for (const preprocessor of preprocessors) preprocessor.preprocess(doc);
}
