function genSelector(node: EventTarget): string {
  const { nodeName, className } = node as Partial<Element>;
  // An SVG element's class is no string.
  const classes = typeof className === 'string' ? className.split(/\s+/).filter(Boolean) : [];
  return classes.length > 0 ? `.${classes.join('.')}` : (nodeName ?? '');
}

function listAncestors(element: Element): Node[] {
  const nodes: Node[] = [];
  for (let node: Node | null = element; node; node = node.parentNode) nodes.push(node);
  return nodes;
}

/**
 * The selectors of an element and its ancestors, up to the first one with an id. Takes an element,
 * or the path of an event. Ids and classes can come from a mail, so don't send them as they are.
 */
export function genXpath(source: Element | readonly EventTarget[]): string {
  const path: readonly EventTarget[] = source instanceof Element ? listAncestors(source) : source;
  const selectors: string[] = [];
  for (const node of path) {
    if (node === window || node === document) break;
    const { id } = node as Partial<Element>;
    if (typeof id === 'string' && id) {
      selectors.push(`#${id}`);
      break;
    }
    selectors.push(genSelector(node));
  }
  return selectors.reverse().join(' ');
}
