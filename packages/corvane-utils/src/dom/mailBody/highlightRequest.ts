export interface HighlightRequest {
  keywords: readonly string[];
  /** May stand in the document of a frame. */
  htmlElement: Element;
  /** CSS colours. */
  highlightStyle: { color?: string; backgroundColor?: string };
  /** Allows to wrap the keywords in elements where the engine has no text highlights. */
  fallbackToMarkElement?: boolean;
}

export interface HighlightHandle {
  /** Ends the observing and takes every trace of the highlighting away. */
  dispose: () => void;
}

let givenNames = 0;

/** A name for a highlight that no other one of the page has. */
export function getUniqueHighlightName(): string {
  const random = Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36));
  return `keyword-highlight-${givenNames++}-${random.join('')}`;
}

/** Adds a style rule to a document; removing the returned element takes it back. */
export function addStyleRule(document: Document, rule: string): HTMLStyleElement {
  const style = document.createElement('style');
  style.textContent = rule;
  document.head.append(style);
  return style;
}
