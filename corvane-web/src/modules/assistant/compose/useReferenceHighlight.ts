import { useEffect } from 'react';
import { createGlobalStyle } from 'styled-components';
import { assistantHighlight, type ReferenceInfo } from '#web/modules/editor/index.ts';

export const ReferenceHighlight = createGlobalStyle`
  ::highlight(${assistantHighlight}) {
    background-color: ${({ theme }) => theme.colorPrimary3};
  }
`;

/** Shows the selected text that the assistant works on, while the panel has the focus. */
export function useReferenceHighlight(reference: ReferenceInfo | undefined): void {
  useEffect(() => {
    if (reference?.type !== 'selected') return;
    // The classic editor's text is in a frame, which has highlights of its own.
    const view = reference.range.startContainer.ownerDocument?.defaultView ?? window;
    const { highlights } = view.CSS;
    highlights.set(assistantHighlight, new view.Highlight(reference.range));
    return () => void highlights.delete(assistantHighlight);
  }, [reference]);
}
