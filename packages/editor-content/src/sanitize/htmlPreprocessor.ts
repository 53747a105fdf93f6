/** A step that changes a parsed document in place. */
export interface HtmlPreprocessor {
  preprocess(doc: Document): void;
}
