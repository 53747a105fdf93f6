/*
 * Edits the DOM through helpers, several of which take either markup or an existing node. The
 * inserting ones differ in the native call they hand to insert, which parses strings and picks the
 * node to return. The others act directly on the nodes they are given.
 */
import { isElement } from './find.ts';

type Content = string | Node;

/** Inserts markup or a node as the last child, and returns what it inserted (first). */
export function append(parent: ParentNode & Node, content: Content): HTMLElement {
  return insert(content, parent, (nodes) => parent.append(nodes));
}

export function prepend(parent: ParentNode & Node, content: Content): HTMLElement {
  return insert(content, parent, (nodes) => parent.prepend(nodes));
}

export function before(node: ChildNode, content: Content): HTMLElement {
  return insert(content, node, (nodes) => node.before(nodes));
}

export function after(node: ChildNode, content: Content): HTMLElement {
  return insert(content, node, (nodes) => node.after(nodes));
}

/** Puts the wrapper in the node's place, and the node into it. */
export function wrap(node: ChildNode, wrapper: Content): HTMLElement {
  // The wrapper has to go in while the node still marks the place. Appending then moves the node
  // out of it.
  const inserted = before(node, wrapper);
  inserted.append(node);
  return inserted;
}

export function replace(oldNode: ChildNode, newNode: Node): void {
  oldNode.replaceWith(newNode);
}

/** With `keepChildren`, its children take its place. */
export function remove(node: ChildNode | null | undefined, keepChildren?: boolean | 0 | 1): void {
  // Spreading fixes the live child list before the children move. A node without children is
  // simply removed.
  if (keepChildren) node?.replaceWith(...node.childNodes);
  else node?.remove();
}

export function moveChild(source: Node, target: ParentNode): void {
  target.append(...source.childNodes);
}

export function copyAttribute(source: Element, target: Element): void {
  // Attributes that only the target has are kept, and those with the same name are overwritten.
  for (const { name, value } of source.attributes) target.setAttribute(name, value);
}

export function getText(node: Node): string {
  return node.textContent ?? '';
}

export function setText(node: Node, text: string): void {
  node.textContent = text;
}

/** The caller is responsible for the markup: nothing is sanitised here. */
export function setHtml(element: Element, html: string): void {
  element.innerHTML = html;
}

export function getOuterHtml(element: Element): string {
  return element.outerHTML;
}

function insert(content: Content, place: Node, insertNodes: (nodes: Node) => void): HTMLElement {
  if (typeof content !== 'string') {
    // An existing node is moved from its old place, not copied.
    insertNodes(content);
    return content as HTMLElement;
  }
  // Only a document has no ownerDocument, and it then serves as the document itself.
  const document = place.ownerDocument ?? (place as Document);
  // A template parses markup without a parent context, so a lone table row keeps its tags.
  const template = document.createElement('template');
  template.innerHTML = content.trim();
  // Listed before the insertion, because that empties the fragment.
  const nodes = [...template.content.childNodes];
  insertNodes(template.content);
  // Prefers an element over leading text or comments. Markup with text alone returns the text
  // node.
  return (nodes.find(isElement) ?? nodes[0]) as HTMLElement;
}
