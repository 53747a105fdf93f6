import { createHighlightKeywordsObserver } from 'corvane-utils/dom';
import { useEffect, useState } from 'react';
import { useTheme } from 'styled-components';

/** Returns a setter for the element in which the keywords are marked. */
export function useKeywordHighlight(keywords: readonly string[] | undefined) {
  const color = useTheme().colorTextImportantSecondary;
  const [htmlElement, setElement] = useState<HTMLElement | null>(null);
  useEffect(() => {
    if (!htmlElement || !keywords?.length) return;
    const highlightStyle = { color };
    return createHighlightKeywordsObserver({ keywords, htmlElement, highlightStyle }).dispose;
  }, [htmlElement, keywords, color]);
  return keywords?.length ? setElement : undefined;
}
