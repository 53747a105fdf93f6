import { backdropAttribute, inversionAttribute } from '../darkMode/themeAttributes.ts';
import { defaultInk } from './bodyStyles.ts';

/** The colours that a browser gives a page without any, for what the author has left to the reader. */
const plainColors = `@layer {
  body:not([text]) { color: #000; }
  body:not([link]) :any-link { color: #00e; }
}`;

/**
 * Takes the theme's colours off the body until the next frame is painted. Right after a copy event, the
 * browser copies the selection with its computed styles, and other programs would show them on white.
 */
export function copyWithoutTheme({ head }: Document): void {
  const inversion = head.querySelector<HTMLStyleElement>(`style[${inversionAttribute}]`);
  const styles = head.ownerDocument.createElement('style');
  styles.textContent = plainColors;
  // Copied links are absolute: "#top" and an empty source would pass on the URL of our page.
  const base = head.ownerDocument.createElement('base');
  base.href = 'https://mail.invalid/';
  head.append(styles, base);
  if (inversion) inversion.disabled = true;
  requestAnimationFrame(() => {
    styles.remove();
    base.remove();
    if (inversion) inversion.disabled = false;
  });
}

/** The same for a drag, whose content the browser has ready before its event. */
export function dragWithoutTheme({ dataTransfer }: DragEvent): void {
  const html = dataTransfer?.getData('text/html');
  if (!html) return;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const { style } of body.querySelectorAll<HTMLElement>('[style]')) {
    if (Object.values(defaultInk).includes(style.color)) style.removeProperty('color');
  }
  for (const { localName, style } of body.querySelectorAll<HTMLElement>(`[${backdropAttribute}]`)) {
    style.removeProperty('filter');
    if (localName !== 'img') continue;
    for (const name of ['background-color', 'background-clip']) style.removeProperty(name);
  }
  dataTransfer?.setData('text/html', body.innerHTML);
}
