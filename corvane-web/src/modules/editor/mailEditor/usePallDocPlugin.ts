/*
 * Watches the editor's element for document cards, locks them against editing and hands clicks on
 * them to the host. The effect starts over when the element or the callback changes, and its
 * cleanup removes the observer and both listeners.
 */
import { useEffect } from 'react';
import { isElement } from '../core/nodeTypes.ts';

export const PALL_DOC_LINK_CLASS = 'pall-doc-link';
const cardSelector = `a.${PALL_DOC_LINK_CLASS}`;

function lockCards(element: Element) {
  // querySelectorAll finds descendants only, so an added node that is a card itself is checked
  // separately.
  const cards = [
    ...element.querySelectorAll(cardSelector),
    ...(element.matches(cardSelector) ? [element] : []),
  ];
  for (const card of cards) {
    if (card.getAttribute('contenteditable') !== 'false')
      card.setAttribute('contenteditable', 'false');
  }
}

/** Makes the link cards of online documents indivisible, and opens them on a click. */
export function usePallDocPlugin(options: {
  editorDiv: HTMLElement | undefined;
  openLinkExternal: (link: { url: string }) => unknown;
}): void {
  const { editorDiv, openLinkExternal } = options;
  useEffect(() => {
    if (!editorDiv) return;
    const onClick = (event: MouseEvent) => {
      const target = event.target as Node | null;
      const element = isElement(target) ? target : target?.parentElement;
      const url = element?.closest(cardSelector)?.getAttribute('href');
      // Buttons 0 and 1 are the main and the middle one. A right click also fires auxclick and
      // must keep its menu.
      if (!url || event.button > 1) return;
      event.preventDefault();
      // A received mail can give this class to a link of any scheme.
      if (/^https?:$/.test(URL.parse(url)?.protocol ?? '')) openLinkExternal({ url });
    };
    const observer = new MutationObserver((records) => {
      for (const node of records.flatMap(({ addedNodes }) => [...addedNodes])) {
        if (isElement(node)) lockCards(node);
      }
    });
    // The observer reports later additions only, so cards that are already there are locked first.
    lockCards(editorDiv);
    observer.observe(editorDiv, { childList: true, subtree: true });
    editorDiv.addEventListener('click', onClick);
    editorDiv.addEventListener('auxclick', onClick);
    return () => {
      observer.disconnect();
      editorDiv.removeEventListener('click', onClick);
      editorDiv.removeEventListener('auxclick', onClick);
    };
  }, [editorDiv, openLinkExternal]);
}
