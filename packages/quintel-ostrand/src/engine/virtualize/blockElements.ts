/** The element that a node is rendered in. */
export const findBlockElement = (key: string, root: ParentNode = document): HTMLElement | null =>
  root.querySelector<HTMLElement>(`[data-ostrand-key="${CSS.escape(key)}"]`);

/** The key of a top-level block, whose element may be wrapped by a plug-in. */
export function getBlockKey(element: Element): string | null {
  const attribute = 'data-ostrand-key';
  return (
    element.getAttribute(attribute) ??
    element.querySelector(`[${attribute}]`)?.getAttribute(attribute) ??
    null
  );
}
