import { findBackdropColor } from '../darkMode/backdrops.ts';
import { isOnlyLight, TRANSPARENT_COLOR } from '../darkMode/colors.ts';
import { backdropAttribute } from '../darkMode/themeAttributes.ts';
import { waitingAttribute } from './revealInSteps.ts';
import { CONTENT_SIZED_TABLE_ATTRIBUTE } from './tableSizing.ts';

const lockedAttribute = 'data-mail-selection-locked';
export const brokenImageAttribute = 'data-mail-image-broken';
export const paddedAttribute = 'data-mail-padded';
export const pageFontProperty = '--mail-page-font';

/** Of text and links that have no colour of their own, in the browser's notation. */
export const defaultInk = { text: 'rgb(27, 31, 38)', link: 'rgb(22, 88, 200)' };

/**
 * Keeps the proportions that a mail's attributes give an image when the image has to shrink. A
 * percentage is no proportion, and images without height are meant to be invisible.
 */
export const proportionalImageStyles = `
  img[width][height][src]:not(table img, [style*="height"], [width$="%"], [height$="%"], [height="0"]) {
    height: auto;
    aspect-ratio: attr(width type(<number>)) / attr(height type(<number>));
  }`;

/**
 * In a layer, normal declarations lose against the mail's, and important ones win. Containment
 * keeps the body's background on the body, where dark mode inverts it.
 */
export const baseStyles = `@layer {
  html {
    height: auto !important;
    min-height: 0 !important;
    overflow: auto hidden !important;
    scrollbar-width: thin;
    scrollbar-color: #8888 transparent;
  }
  body {
    position: relative !important;
    display: flow-root;
    height: auto !important;
    min-height: 0 !important;
    overflow: visible !important;
    contain: style !important;
    margin: 0;
    font: 14px/1.6 var(${pageFontProperty}, sans-serif);
    font-variant-emoji: unicode;
    overflow-wrap: break-word;
  }
  body:not([text]) { color: ${defaultInk.text}; }
  body[${paddedAttribute}] { padding: 16px; border-radius: 8px; }
  body:not([link]) :any-link { color: ${defaultInk.link}; }
  body > :first-child { margin-top: 0; }
  img:not(table img) { max-width: 100%; }
  img[width][height][src]:not(table img) { object-fit: contain; }
  ${proportionalImageStyles}
  img[${brokenImageAttribute}], img:not([src], [srcset]) { filter: none !important; }
  pre { white-space: pre-wrap; }
  input, select, textarea {
    padding: 4px 8px;
    border: 1px solid #c4c9d2;
    border-radius: 6px;
    font: inherit;
  }
  blockquote { margin: 12px 0; padding-inline-start: 12px; border-inline-start: 2px solid #d3d7de; }
  [${CONTENT_SIZED_TABLE_ATTRIBUTE}] { width: max-content; }
  [${waitingAttribute}] { display: none !important; }
  [${lockedAttribute}], [${lockedAttribute}] :not(input) { user-select: none !important; }
}`;

export function setSelectionLock(bodyDocument: Document, isLocked: boolean): void {
  bodyDocument.documentElement.toggleAttribute(lockedAttribute, isLocked);
  if (isLocked) bodyDocument.getSelection()?.removeAllRanges();
}

/** Makes the body one surface on the page. Returns whether dark mode has inverted it. */
export function finishSurface({ documentElement: root, body }: Document, isDark: boolean): boolean {
  const staysLight = isDark && isOnlyLight(root.style.colorScheme);
  const isInverted = isDark && !staysLight;
  const rootColor = getComputedStyle(root).backgroundColor;
  const { backgroundColor, backgroundImage } = getComputedStyle(body);

  let hasBackground = !TRANSPARENT_COLOR.test(backgroundColor);
  if (!hasBackground && (staysLight || !TRANSPARENT_COLOR.test(rootColor))) {
    const color = TRANSPARENT_COLOR.test(rootColor) ? '#fff' : rootColor;
    body.style.setProperty('background-color', color, 'important');
    hasBackground = true;
  }
  body.toggleAttribute(paddedAttribute, hasBackground || backgroundImage !== 'none');
  if (isInverted) {
    // The root lies outside the inversion, and the inversion assumes light colours.
    root.style.setProperty('background', 'none', 'important');
    for (const { style } of [root, body]) style.setProperty('color-scheme', 'light', 'important');
  }
  return isInverted;
}

const maxSpacerSize = 12;

/** Puts the colour that the sender had behind an image back, or a transparent logo would vanish. */
export function restoreImageBackdrop(image: HTMLImageElement): void {
  if (Math.min(image.naturalWidth, image.naturalHeight) <= maxSpacerSize) return;
  const color = findBackdropColor(image);
  if (color) image.setAttribute(backdropAttribute, color);
}
