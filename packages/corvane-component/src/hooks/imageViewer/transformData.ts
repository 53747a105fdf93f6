/** How an image is shown: its scale as a power of `ScaleBase`, its offset and its rotation. */
export type TransformData = {
  scaleExponent: number;
  /** In pixels of the image at its initial size. */
  translate: Point;
  /** Clockwise, in degrees. */
  rotation: number;
};

export type Point = { x: number; y: number };

export const InitialTransformData: TransformData = {
  scaleExponent: 0,
  translate: { x: 0, y: 0 },
  rotation: 0,
};
export const ScaleBase = 2;
export const ScaleExponentStep = 0.5;
export const ScaleExponentMin = -3;
const ScaleExponentMax = 5;
export const RotationStep = 90;

const getScale = (data: TransformData) => ScaleBase ** data.scaleExponent;

/** Writes the transform as a style. */
export function getTransformText(data: TransformData): string {
  const { rotation, translate } = data;
  const turn = rotation === 0 ? '' : `rotate(${rotation}deg) `;
  return `${turn}scale(${getScale(data)}) translate(${translate.x}px, ${translate.y}px)`;
}

/** Turns a distance on the screen into one in pixels of the image at its initial size. */
function toImageDistance(screen: Point, data: TransformData): Point {
  const angle = (-data.rotation * Math.PI) / 180;
  const scale = getScale(data);
  return {
    x: (screen.x * Math.cos(angle) - screen.y * Math.sin(angle)) / scale,
    y: (screen.x * Math.sin(angle) + screen.y * Math.cos(angle)) / scale,
  };
}

/** Moves the image by a distance on the screen. */
export function pan(data: TransformData, screen: Point): TransformData {
  const { x, y } = toImageDistance(screen, data);
  return { ...data, translate: { x: data.translate.x + x, y: data.translate.y + y } };
}

/** Zooms by an exponent; what lies `at` this distance from the middle of the viewer stays there. */
export function zoom(data: TransformData, exponent: number, at: Point): TransformData {
  const scaleExponent = Math.min(
    ScaleExponentMax,
    Math.max(ScaleExponentMin, data.scaleExponent + exponent),
  );
  const before = toImageDistance(at, data);
  const after = toImageDistance(at, { ...data, scaleExponent });
  const { x, y } = data.translate;
  return {
    ...data,
    scaleExponent,
    translate: { x: x + after.x - before.x, y: y + after.y - before.y },
  };
}
