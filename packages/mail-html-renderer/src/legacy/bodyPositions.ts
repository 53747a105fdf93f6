import { disableScaleAttribute } from './scaling/analyseBody.ts';

/** Deeper images are limited by their width, since splitting the tree around each is slow. */
const MAX_IMAGE_SPLIT_DEPTH = 8;

const plainContainers = /^(?:div|p|span|blockquote)$/;
const wholeNumber = /^[1-9]\d*$/;
const sizeProperties = [
  'width',
  'min-width',
  'max-width',
  'height',
  'min-height',
  'max-height',
] as const;

/** Whether a width limit is enough for the image, which then stays where it is. */
export function canScaleDeepImageInPlace(image: HTMLImageElement): boolean {
  const hasOwnSize = sizeProperties.some((property) => image.style.getPropertyValue(property));
  const hasSizeAttributes = ['width', 'height'].every((name) =>
    wholeNumber.test(image.getAttribute(name) ?? ''),
  );
  if (image.getAttribute(disableScaleAttribute) === '1' || hasOwnSize || !hasSizeAttributes) {
    return false;
  }
  let depth = 0;
  let parent = image.parentElement;
  while (parent && parent.localName !== 'body') {
    const hasWidth = parent.style.width || parent.style.minWidth;
    if (!plainContainers.test(parent.localName) || hasWidth) return false;
    depth += 1;
    parent = parent.parentElement;
  }
  return depth > MAX_IMAGE_SPLIT_DEPTH;
}

export function limitDeepImages(body: HTMLElement): void {
  for (const image of body.querySelectorAll('img')) {
    if (!canScaleDeepImageInPlace(image)) continue;
    image.style.maxWidth = '100%';
    image.setAttribute(disableScaleAttribute, '1');
  }
}

/**
 * Puts positioned elements back into the text, except in tables. Some mail programs position the
 * whole content, which leaves the body without height.
 */
export function stripIframeBodyPositioning(body: HTMLElement): void {
  const view = body.ownerDocument.defaultView;
  if (!view) return;
  // All reads come before all writes, so styles are computed once.
  const positioned = [...body.querySelectorAll<HTMLElement>('*')].filter((element) => {
    const { position } = view.getComputedStyle(element);
    if (position === 'fixed') return element.parentElement === body;
    return position === 'absolute' && !element.parentElement?.closest('table');
  });
  for (const { style } of positioned) style.position = 'static';
}
