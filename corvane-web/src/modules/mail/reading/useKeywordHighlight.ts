import * as tokenSets from 'corvane-design-tokens';
import { createHighlightKeywordsObserver } from 'corvane-utils/dom';
import { useEffect, useState } from 'react';
import { useTheme } from 'styled-components';

/** Returns a setter for the element in which the keywords are marked. */
export function useKeywordHighlight(keywords: readonly string[] | undefined) {
  const { colorWarning2, colorScheme } = useTheme();
  const [htmlElement, setElement] = useState<HTMLElement | null>(null);
  useEffect(() => {
    if (!htmlElement || !keywords?.length) return;
    // A body's frame is always styled for a light page; the dark theme inverts it afterwards.
    const isInDarkFrame = colorScheme === 'dark' && htmlElement.ownerDocument !== document;
    const highlightStyle = {
      backgroundColor: isInDarkFrame ? tokenSets.lightBase.colorWarning2 : colorWarning2,
    };
    return createHighlightKeywordsObserver({ keywords, htmlElement, highlightStyle }).dispose;
  }, [htmlElement, keywords, colorWarning2, colorScheme]);
  return keywords?.length ? setElement : undefined;
}
