import { useEffect } from 'react';
import { createGlobalStyle } from 'styled-components';
import type { ReferenceInfo } from '#web/modules/editor/index.ts';

const highlightName = 'assistant-reference';

export const ReferenceHighlight = createGlobalStyle`
  ::highlight(${highlightName}) {
    background-color: ${({ theme }) => theme.colorPrimary3};
  }
`;

/** Shows the selected text that the assistant works on, while the panel has the focus. */
export function useReferenceHighlight(reference: ReferenceInfo | undefined): void {
  useEffect(() => {
    if (reference?.type !== 'selected') return;
    CSS.highlights.set(highlightName, new Highlight(reference.range));
    return () => void CSS.highlights.delete(highlightName);
  }, [reference]);
}
