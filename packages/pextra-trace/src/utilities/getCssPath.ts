interface ElementLike {
  tagName: string;
  id?: string;
  /** Not a text for SVG elements. */
  className?: unknown;
  parentNode?: unknown;
}

const isElement = (node: unknown): node is ElementLike =>
  typeof (node as Partial<ElementLike> | null | undefined)?.tagName === 'string';

/** An element's selector below those of its ancestors; a depth of 0 takes all of them. */
export function getCssPath(element: ElementLike, depth = 0): string {
  const { tagName, id, className, parentNode } = element;
  const classes =
    typeof className === 'string' && className ? `.${className.split(' ').join('.')}` : '';
  const own = `${tagName.toLowerCase()}${id ? `#${id}` : ''}${classes}`;
  return isElement(parentNode) && depth !== 1
    ? `${getCssPath(parentNode, depth - 1)} > ${own}`
    : own;
}
