/*
 * Wraps keywords in `mark` elements and does so again whenever nodes are added or removed below
 * the element, until `dispose` ends it. Each run looks up the occurrences, groups them by text
 * node, drops overlaps and swaps each text node for pieces of text and marks. The marks of the
 * latest run are kept, because the next run and `dispose` must first turn them back into text.
 */
import { findKeywords, type KeywordOccurrence } from './findKeywords.ts';
import {
  addStyleRule,
  getUniqueHighlightName,
  type HighlightHandle,
  type HighlightRequest,
} from './highlightRequest.ts';

/** The elements whose text nobody sees as text of the body. */
export const NON_VISIBLE_TEXT_PARENT_SELECTOR =
  'style, script, textarea, title, noscript, template';

const markerAttribute = 'data-keyword-highlight';

/** Keeps the keywords in an element wrapped in `mark` elements while its content changes. */
export function createMarkElementHighlightObserver(request: HighlightRequest): HighlightHandle {
  const { keywords, htmlElement, highlightStyle } = request;
  const { ownerDocument } = htmlElement;
  const view = ownerDocument.defaultView;
  // A document that is shown in no window has no observer class to offer, so nothing is marked.
  if (!view) return { dispose: () => undefined };

  const markId = getUniqueHighlightName();
  const { color = 'inherit', backgroundColor = 'transparent' } = highlightStyle;
  const style = addStyleRule(
    ownerDocument,
    `mark[${markerAttribute}="${markId}"] { background-color: ${backgroundColor}; color: ${color}; }`,
  );

  let marks: HTMLElement[] = [];
  const wrap = () => {
    const visible = findKeywords({ keywords, htmlElement }).filter(
      ({ text }) => !text.parentElement?.closest(NON_VISIBLE_TEXT_PARENT_SELECTOR),
    );
    // Offsets refer to the undivided text and the node is replaced as a whole, so all its
    // occurrences have to be handled in one go.
    marks = [...Map.groupBy(visible, ({ text }) => text)].flatMap(([text, occurrences]) =>
      wrapOccurrences(text, withoutOverlaps(occurrences), markId),
    );
  };
  const unwrap = () => {
    const parents = new Set<Node>();
    for (const mark of marks) {
      // A mark that a change has already taken out of its parent needs no unwrapping.
      if (!mark.parentNode) continue;
      parents.add(mark.parentNode);
      mark.replaceWith(mark.textContent);
    }
    // Joins the pieces again; a word split over two text nodes would not be found in the next run.
    for (const parent of parents) parent.normalize();
  };

  // Detached while it edits, so that it never reacts to its own changes.
  const observer = new view.MutationObserver(() => {
    observer.disconnect();
    unwrap();
    wrap();
    observe();
  });
  const observe = () => observer.observe(htmlElement, { childList: true, subtree: true });
  wrap();
  observe();

  return {
    dispose() {
      observer.disconnect();
      unwrap();
      style.remove();
    },
  };
}

/** The occurrences in one text, in order; where two begin together, the longer one stays. */
function withoutOverlaps(occurrences: readonly KeywordOccurrence[]): KeywordOccurrence[] {
  const kept: KeywordOccurrence[] = [];
  // With `mail` at 0 to 4, `mailbox` at 0 to 7 and `box` at 4 to 7, `mailbox` comes first and the
  // other two begin before its end, so they are dropped.
  for (const occurrence of occurrences.toSorted((a, b) => a.start - b.start || b.end - a.end)) {
    if (occurrence.start >= (kept.at(-1)?.end ?? 0)) kept.push(occurrence);
  }
  return kept;
}

function wrapOccurrences(
  text: Text,
  occurrences: readonly KeywordOccurrence[],
  markId: string,
): HTMLElement[] {
  const { data, ownerDocument } = text;
  const fragment = ownerDocument.createDocumentFragment();
  let position = 0;
  const marks = occurrences.map(({ start, end }) => {
    const mark = ownerDocument.createElement('mark');
    mark.setAttribute(markerAttribute, markId);
    mark.textContent = data.slice(start, end);
    // Strings are appended as text nodes, so no part of the mail's text is read as markup.
    fragment.append(data.slice(position, start), mark);
    position = end;
    return mark;
  });
  fragment.append(data.slice(position));
  text.replaceWith(fragment);
  return marks;
}
