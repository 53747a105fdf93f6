import type { EngineController } from '../../engine/index.ts';
import { Document, DomNodeNotFoundError, type Node as ModelNode } from '../../model/index.ts';
import { getRegisteredElement } from './keyRegistry.ts';
import { OSTRAND_EMPTY, Selector } from './Selector.ts';

/** A part of a page to search in. */
export type Root = Element | globalThis.Document | ShadowRoot;

export const getDocument = (source: Document | EngineController): Document =>
  source instanceof Document ? source : source.value.document;

export const toElement = (node: EventTarget | null | undefined): Element | null => {
  if (node instanceof Element) return node;
  return node instanceof Text ? node.parentElement : null;
};

/** Whether the node is an element below the editor's root. */
export function isValidElement(node: Node | null | undefined): node is Element {
  return node instanceof Element && !node.getAttribute(Selector.content);
}

/** The closest match within the editor, the element itself included. */
export function findClosestInContent(
  element: Element | null | undefined,
  selector: string,
): Element | null {
  let current: Node | null | undefined = element;
  while (current instanceof Element) {
    if (current.matches(selector)) return current;
    const parent: Node | null = current.parentElement ?? current.parentNode;
    current = isValidElement(parent) ? parent : null;
  }
  return null;
}

const select = (name: string, value: string) => `[${name}="${CSS.escape(value)}"]`;

export function getElementByOstrandKey(key: string, root: Root = document): Element | null {
  const registered = getRegisteredElement(key, root);
  if (registered) return registered;
  if (root instanceof Element && root.getAttribute(Selector.key) === key) return root;
  return root.querySelector(select(Selector.key, key));
}

export const findDOMNodeSafely = getElementByOstrandKey;

export function findDOMNode(key: string, root?: Root): Element {
  const element = findDOMNodeSafely(key, root);
  if (!element) throw new DomNodeNotFoundError(key);
  return element;
}

/** The elements of a text, in their order. */
export function findDOMLeaves(key: string, root?: Root): Element[] {
  const first = getElementByOstrandKey(`${key}:0`, root);
  const block = first?.closest(`[${Selector.leafBlock}]`);
  if (!first || !block) return [];
  const isOnlyLeaf = first.parentElement === block && block.childElementCount === 1;
  if (isOnlyLeaf) return [first];
  return [...block.querySelectorAll(`[${Selector.key}^="${CSS.escape(key)}:"]`)];
}

/** The node of the document that an element shows; a leaf shows none of its own. */
export function findNode(
  element: Element | null | undefined,
  controller: EngineController,
): ModelNode | null {
  const keyed = findClosestInContent(element, `[${Selector.key}]`);
  const key = keyed?.getAttribute(Selector.key);
  return (key && controller.value.document.getNode(key)) || null;
}

/** The first text node below a node, or the last one. */
export function findTextNode(
  node: Node | null | undefined,
  order: 'pre' | 'post' = 'pre',
): Text | null {
  const children = [...(node?.childNodes ?? [])];
  for (const child of order === 'pre' ? children : children.reverse()) {
    const text = child instanceof Text ? child : findTextNode(child, order);
    if (text) return text;
  }
  return null;
}

/** How many characters of the document an element shows. */
export function getTextContentLength(node: Node | null | undefined): number {
  const text = node?.textContent ?? '';
  return text === OSTRAND_EMPTY ? 0 : text.length;
}

/** The text node at so many characters; beyond the text, its very end. */
export function findTextNodeAtOffset(element: Element, offset: number): [Text, number] | null {
  let rest = Math.min(offset, getTextContentLength(element));
  for (const child of element.childNodes) {
    const length = getTextContentLength(child);
    if (rest <= length) {
      if (child instanceof Text) return [child, rest];
      const found = child instanceof Element ? findTextNodeAtOffset(child, rest) : null;
      if (found) return found;
    }
    rest -= length;
  }
  const last = findTextNode(element, 'post');
  return last && [last, getTextContentLength(last)];
}
