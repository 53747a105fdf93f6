/** How far an arrow stands from the corner of its popover. */
export const OFFSET_ARROW = 12;
/** How far a popover may be shifted before its arrow follows. */
export const OFFSET_POPOVER = 20;

function followShift(offset: number): number {
  const distance = Math.max(0, OFFSET_ARROW + Math.abs(offset) - OFFSET_POPOVER);
  return distance && distance * Math.sign(offset);
}

/** Where the arrow of a popover stands that is shifted against its trigger. */
export const alginArrow = (offsetX: number, offsetY: number): [x: number, y: number] => [
  followShift(offsetX),
  followShift(offsetY),
];
