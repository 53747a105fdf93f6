/** What changes the look of an element and of all that it contains. */
export interface Effects {
  opacity: number;
  filter: string;
  blend: string;
}

interface Paint {
  result: string;
  /** Whether the colour can be told from the background. */
  isSeen: boolean;
}

/** In one of the three channels. */
const leastDifference = 12;
const maxKnown = 5000;
const known = new Map<string, Paint>();
let canvas: OffscreenCanvasRenderingContext2D | null | undefined;

/** Returns what shows where a colour is painted on a background. The browser knows all notations and effects. */
export function paintColor(background: string, color: string, effects: Effects): Paint {
  const { opacity, filter, blend } = effects;
  const key = [background, color, opacity, filter, blend].join();
  const last = known.get(key);
  if (last) return last;
  canvas ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
  if (!canvas) return { result: background, isSeen: true };
  const context = canvas;
  const fill = (style: string) => {
    // An invalid colour, such as "none", would leave the one before.
    context.fillStyle = 'transparent';
    context.fillStyle = style;
    context.fillRect(0, 0, 1, 1);
    return context.getImageData(0, 0, 1, 1).data;
  };
  context.reset();
  const before = fill(background);
  context.globalAlpha = opacity;
  context.filter = filter;
  context.globalCompositeOperation = blend as GlobalCompositeOperation;
  const after = fill(color);
  const paint = {
    result: `rgb(${after.subarray(0, 3).join()})`,
    isSeen: after.some((value, index) => Math.abs(value - (before[index] ?? 0)) >= leastDifference),
  };
  if (known.size >= maxKnown) known.clear();
  known.set(key, paint);
  return paint;
}
