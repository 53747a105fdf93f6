/**
 * Reads and judges CSS colors and color schemes for dark mode. The tests work on strings as the
 * browser serializes them, so pass computed values rather than authored ones.
 */
export const COLOR_SCHEME = 'color-scheme';

/** The luminance at which white and black text have equal contrast. */
const WHITE_TEXT_CONTRAST_CROSSOVER = 0.179;

export const OPAQUE_SRGB_COLOR = /^rgb\((\d+), (\d+), (\d+)\)$/;
export const TRANSPARENT_COLOR = /^(?:transparent|rgba\(.*,\s*0\)|[a-z-]+\(.*\/\s*0\))$/i;

export const isOnlyLight = (scheme: string) =>
  /^(?:only\s+light|light\s+only)$/i.test(scheme.trim());

/**
 * Also true for "light dark", since the word may stand anywhere in the list.
 */
export const isDarkCapable = (scheme: string) => /(?:^|\s)dark(?:\s|$)/i.test(scheme);

export const solidBackground = (style: CSSStyleDeclaration) =>
  style.backgroundImage === 'none' ? style.backgroundColor : '';

/**
 * Weighs the linearized channels into a luminance. Gray 118 gives about 0.181 and counts as light,
 * gray 117 about 0.178 and counts as dark. A color that isn't opaque rgb() is never dark.
 */
export function isDarkBackground(color: string): boolean {
  const channels = OPAQUE_SRGB_COLOR.exec(color)?.slice(1);
  if (!channels) return false;
  const [red = 0, green = 0, blue = 0] = channels.map((channel) => {
    const value = Number(channel) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue < WHITE_TEXT_CONTRAST_CROSSOVER;
}

export function readInlineScheme({ style }: HTMLElement) {
  return {
    value: style.getPropertyValue(COLOR_SCHEME),
    priority: style.getPropertyPriority(COLOR_SCHEME),
  };
}

export function writeInlineScheme(
  { style }: HTMLElement,
  { value, priority }: ReturnType<typeof readInlineScheme>,
): void {
  style.setProperty(COLOR_SCHEME, value, priority);
}

export const readComputedScheme = (element: Element) =>
  getComputedStyle(element).getPropertyValue(COLOR_SCHEME);
