import { removeFontStyle } from '../dom/fontElements.ts';

const textStyles =
  'color background-color font-family font-size font-weight font-style text-decoration line-height letter-spacing';

/** The HTML with its structure, but with the look of the text around the place where it goes. */
export function removeTextStyles(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  removeFontStyle(body, textStyles);
  return body.innerHTML;
}
