import { queryRangeByKeywords } from './findKeywords.ts';
import {
  addStyleRule,
  getUniqueHighlightName,
  type HighlightHandle,
  type HighlightRequest,
} from './highlightRequest.ts';
import { createMarkElementHighlightObserver } from './markKeywords.ts';

/**
 * Keeps the keywords in an element highlighted while its content changes. The mail's own markup
 * stays untouched, except on an engine without text highlights where the caller requests marks.
 */
export function createHighlightKeywordsObserver(request: HighlightRequest): HighlightHandle {
  const { keywords, htmlElement, highlightStyle, fallbackToMarkElement } = request;
  const view = htmlElement.ownerDocument.defaultView;
  if (keywords.length === 0 || !view) return { dispose: () => undefined };
  if (!view.Highlight || !view.CSS?.highlights) {
    return fallbackToMarkElement
      ? createMarkElementHighlightObserver(request)
      : { dispose: () => undefined };
  }

  const name = getUniqueHighlightName();
  const update = () => {
    const highlight = new view.Highlight();
    for (const range of queryRangeByKeywords({ keywords, htmlElement })) highlight.add(range);
    view.CSS.highlights.set(name, highlight);
  };
  update();
  const { color, backgroundColor } = highlightStyle;
  const style = addStyleRule(
    htmlElement.ownerDocument,
    `::highlight(${name}) {${color ? `color: ${color};` : ''} ${
      backgroundColor ? `background-color: ${backgroundColor};` : ''
    } }`,
  );
  const observer = new view.MutationObserver(update);
  observer.observe(htmlElement, { childList: true, subtree: true });

  return {
    dispose() {
      observer.disconnect();
      style.remove();
      // The frame may be gone by now, and its highlights with it.
      view.CSS?.highlights?.delete(name);
    },
  };
}
