/** Elements of a frame belong to another realm, so `instanceof` can't recognise them. */
export function asElement(target: EventTarget | null | undefined): Element | undefined {
  return target && 'closest' in target ? (target as Element) : undefined;
}

/** `*|href` also matches the `xlink:href` of SVG links. */
const linkSelector = 'a[*|href], area[href]';

/** The address of the link around an element, or of the link that scaling moved an image out of. */
export function resolveLinkAddress(target: Element): string | undefined {
  const link = target.closest(linkSelector);
  const address = link
    ? (link.getAttribute('href') ?? link.getAttribute('xlink:href') ?? '')
    : target.closest('img')?.getAttribute('_href');
  return address?.trim();
}

/** Where an event in a frame happened, in the coordinates of the page. */
export function toPagePosition({ clientX, clientY }: MouseEvent, frame: Element) {
  const { left, top } = frame.getBoundingClientRect();
  return { clientX: clientX + left, clientY: clientY + top };
}
