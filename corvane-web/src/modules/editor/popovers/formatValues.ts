import type {
  ContentModelFormatState,
  ContentModelSegmentFormat,
} from 'roosterjs-content-model-types';

const MIN_FONT_SIZE_PX = 8;
const MAX_FONT_SIZE_PX = 96;
/** What the core reports for a selection that mixes values. */
export const MIXED_VALUE = 'Multiple';

/** The core reports sizes in points, rounded; these map back to whole pixels. */
const presetSizes = [10, 11, 12, 13, 14, 16, 18, 24, 32, 48].map((px) => ({ px, pt: px * 0.75 }));

const toPxText = (pixels: number) => `${Math.round(pixels * 100) / 100}px`;

export function parseFontSizeInput(text: string): number | undefined {
  const size = /^-?\d+(\.\d+)?$/.test(text.trim()) ? Number(text) : Number.NaN;
  if (!Number.isFinite(size)) return undefined;
  return Math.min(Math.max(Math.round(size), MIN_FONT_SIZE_PX), MAX_FONT_SIZE_PX);
}

export function resolveFontSizePxForUI(
  rawSize: string | undefined,
  bases: { defaultFontSizePx: string; emBasePx: number; remBasePx: number },
): { displayPx: string; selectedPx: string } {
  const raw = (rawSize ?? bases.defaultFontSizePx).trim().toLowerCase();
  const [, digits, unit = 'px'] = /^(\d+(?:\.\d+)?)(px|pt|em|rem|%)?$/.exec(raw) ?? [];
  const size = Number(digits);
  const pixelsByUnit: Record<string, number> = {
    px: size,
    pt: presetSizes.find(({ pt }) => Math.abs(pt - size) <= 0.02)?.px ?? (size * 4) / 3,
    em: size * bases.emBasePx,
    rem: size * bases.remBasePx,
    '%': (size / 100) * bases.emBasePx,
  };
  const px = digits ? toPxText(pixelsByUnit[unit] ?? size) : bases.defaultFontSizePx;
  return { displayPx: px, selectedPx: px };
}

/** Returns upper-case #RRGGBB, or "transparent". */
export function normalizeColor(color: string | undefined): string {
  const text = color?.trim() ?? '';
  if (text === '' || text.toLowerCase() === 'transparent') return 'transparent';
  if (text.startsWith('#'))
    return (text.length === 4 ? text.replace(/[^#]/g, '$&$&') : text).toUpperCase();

  const rgb = /rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*(?:,\s*([\d.]+)\s*)?\)/i.exec(text);
  if (rgb) {
    if (Number.parseFloat(rgb[4] ?? '1') === 0) return 'transparent';
    const channels = rgb
      .slice(1, 4)
      .map((channel) => Number(channel).toString(16).padStart(2, '0'));
    return `#${channels.join('').toUpperCase()}`;
  }

  const canvas = new OffscreenCanvas(1, 1).getContext('2d');
  if (!canvas) return text;
  canvas.fillStyle = text;
  const parsed = String(canvas.fillStyle);
  return parsed.startsWith('#') ? parsed.toUpperCase() : text;
}

export function extractSegmentFormat(state: ContentModelFormatState): ContentModelSegmentFormat {
  return {
    ...(state.fontName && { fontFamily: state.fontName }),
    ...(state.fontSize && { fontSize: state.fontSize }),
    ...(state.textColor && { textColor: state.textColor }),
    ...(state.backgroundColor && { backgroundColor: state.backgroundColor }),
    ...(state.isBold && { fontWeight: 'bold' }),
    ...(state.isItalic && { italic: true }),
    ...(state.isUnderline && { underline: true }),
    ...(state.isStrikeThrough && { strikethrough: true }),
    ...(state.isSuperscript && { superOrSubScriptSequence: 'super' }),
    ...(state.isSubscript && { superOrSubScriptSequence: 'sub' }),
    ...(state.lineHeight && { lineHeight: state.lineHeight }),
  };
}
