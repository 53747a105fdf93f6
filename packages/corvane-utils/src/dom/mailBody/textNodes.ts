import { isText } from './nodeTypes.ts';

/** The text nodes below an element, in document order. */
export function textNodesBelow(element: Element): Text[] {
  const walker = element.ownerDocument.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (isText(node)) texts.push(node);
  }
  return texts;
}

/** Whether a text node holds the code of a style sheet or a script, which nobody reads. */
export function isCode({ parentElement }: Text): boolean {
  return parentElement?.localName === 'style' || parentElement?.localName === 'script';
}
