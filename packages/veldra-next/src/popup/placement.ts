import type { Rectangle } from './rectangle.ts';

/** A side of an element. */
export type Side = 'top' | 'left' | 'right' | 'bottom';

/** The side of the trigger at which a popup stands, and the edge along which both line up. */
export type Placement =
  Side | `${'top' | 'bottom'}${'Left' | 'Right'}` | `${'left' | 'right'}${'Top' | 'Bottom'}`;

/** The gap to the trigger, and the shift along it. */
export type PlacementOffset = readonly [main: number, secondary: number];

/** A point of a rectangle: top, centre or bottom, then left, centre or right. */
export type PointCode = `${'t' | 'c' | 'b'}${'l' | 'c' | 'r'}`;

/** The popup's point, and the trigger's point on which it lies. */
const points: Readonly<Record<Placement, readonly [popup: PointCode, trigger: PointCode]>> = {
  topLeft: ['bl', 'tl'],
  top: ['bc', 'tc'],
  topRight: ['br', 'tr'],
  leftTop: ['tr', 'tl'],
  left: ['cr', 'cl'],
  leftBottom: ['br', 'bl'],
  rightTop: ['tl', 'tr'],
  right: ['cl', 'cr'],
  rightBottom: ['bl', 'br'],
  bottomLeft: ['tl', 'bl'],
  bottom: ['tc', 'bc'],
  bottomRight: ['tr', 'br'],
};

const isPlacement = (value: string): value is Placement => Object.hasOwn(points, value);

export const isMainX = (placement: Placement): boolean => /^(left|right)/.test(placement);
export const isMainY = (placement: Placement): boolean => /^(top|bottom)/.test(placement);

export function mainDir(placement: Placement): Side {
  const [side] = /^(top|left|right)/.exec(placement) ?? ['bottom'];
  return side as Side;
}

/** Returns the popup's point, the trigger's point, and how far they are apart. */
export function placementDir(
  placement: Placement,
  [main, secondary]: PlacementOffset = [0, 0],
): [popup: PointCode, trigger: PointCode, displacement: [dx: number, dy: number]] {
  const known = isPlacement(placement) ? placement : 'bottom';
  const away = /^(top|left)/.test(known) ? -main : main;
  const along = /(Right|Bottom)$/.test(known) ? -secondary : secondary;
  return [...points[known], isMainX(known) ? [away, along] : [along, away]];
}

function getPoint({ left, top, width, height }: Rectangle, code: PointCode) {
  const across = { l: 0, c: width / 2, r: width }[code.slice(-1) as 'l' | 'c' | 'r'];
  const down = { t: 0, c: height / 2, b: height }[code.slice(0, 1) as 't' | 'c' | 'b'];
  return { x: left + across, y: top + down };
}

/** Moves the target until its point lies on the base's point plus the displacement. */
export function rawAlign(
  target: Rectangle,
  targetCode: PointCode,
  base: Rectangle,
  baseCode: PointCode,
  [dx, dy]: readonly [number, number],
): Rectangle {
  const from = getPoint(target, targetCode);
  const to = getPoint(base, baseCode);
  return {
    ...target,
    left: to.x + dx + (target.left - from.x),
    top: to.y + dy + (target.top - from.y),
  };
}

/** Where the popup's box stands beside the trigger's. */
export function align(
  popup: Rectangle,
  trigger: Rectangle,
  placement: Placement,
  placementOffset?: PlacementOffset,
): Rectangle {
  const [popupCode, triggerCode, displacement] = placementDir(placement, placementOffset);
  return rawAlign(popup, popupCode, trigger, triggerCode, displacement);
}

const opposites = { left: 'right', right: 'left', top: 'bottom', bottom: 'top' };

/** The same placement at the other side of the trigger. */
export function flip(placement: Placement): Placement {
  if (!isPlacement(placement)) return 'left';
  const side = mainDir(placement);
  return placement.replace(side, opposites[side]) as Placement;
}
