import type { TriggerProps } from '@rc-component/trigger';

type Placements = NonNullable<TriggerProps['builtinPlacements']>;

const overflow = { adjustX: true, adjustY: true, shiftX: true, shiftY: true };

/** The corner of the overlay, the corner of the trigger, and the way from one to the other. */
const table = {
  topLeft: ['bl', 'tl', 0, -4],
  top: ['bc', 'tc', 0, -4],
  topRight: ['br', 'tr', 0, -4],
  leftTop: ['tr', 'tl', -4, 0],
  left: ['cr', 'cl', -4, 0],
  leftBottom: ['br', 'bl', -4, 0],
  rightTop: ['tl', 'tr', 4, 0],
  right: ['cl', 'cr', 4, 0],
  rightBottom: ['bl', 'br', 4, 0],
  bottomLeft: ['tl', 'bl', 0, 4],
  bottom: ['tc', 'bc', 0, 4],
  bottomRight: ['tr', 'br', 0, 4],
} as const;

export type Placement = keyof typeof table;

/** The places of an overlay, each shifted by the offsets. */
export const getPlacements = (offsetX: number, offsetY: number): Placements =>
  Object.fromEntries(
    Object.entries(table).map(([name, [overlay, trigger, x, y]]) => [
      name,
      { points: [overlay, trigger], offset: [x + offsetX, y + offsetY], overflow },
    ]),
  );
