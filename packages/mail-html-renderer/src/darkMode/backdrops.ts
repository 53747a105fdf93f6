import { OPAQUE_SRGB_COLOR } from './colors.ts';
import { backdropAttribute } from './themeAttributes.ts';

const hasPhoto = (element: Element) => getComputedStyle(element).backgroundImage.includes('url(');

/** Whether all of the mail lies on a picture, such as a letterhead. */
export const isOnPhoto = ({ documentElement, body }: Document) =>
  hasPhoto(documentElement) || hasPhoto(body);

/** The colour behind what the element contains, or nothing where that is a picture or a gradient. */
export function findBackdropColor(innermost: Element | null): string | undefined {
  for (let element = innermost; element; element = element.parentElement) {
    const { backgroundColor, backgroundImage } = getComputedStyle(element);
    if (backgroundImage !== 'none') return undefined;
    if (OPAQUE_SRGB_COLOR.test(backgroundColor)) return backgroundColor;
  }
  return '#fff';
}

/** Reading the styles of more would block the page. Only reports and logs are that long. */
const maxReadElements = 5000;

/** Marks what has a background picture, with the colour that shows through the picture. */
export function markPhotos({ body, styleSheets }: Document): void {
  const mayBeAnywhere =
    body.getElementsByTagName('*').length <= maxReadElements &&
    [...styleSheets].some(({ ownerNode }) =>
      /background[^;}]{0,300}url\(/i.test(ownerNode?.textContent ?? ''),
    );
  const candidates = mayBeAnywhere ? '*' : '[background], [style*="url(" i]';
  for (const element of body.querySelectorAll(candidates)) {
    if (!hasPhoto(element) || element.closest(`[${backdropAttribute}]`)) continue;
    const { backgroundColor } = getComputedStyle(element);
    const isOpaque = OPAQUE_SRGB_COLOR.test(backgroundColor);
    const color = isOpaque ? backgroundColor : findBackdropColor(element.parentElement);
    element.setAttribute(backdropAttribute, color ?? '#fff');
  }
}
