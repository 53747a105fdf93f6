export type Direction = 'up' | 'down' | 'left' | 'right' | 'home' | 'end';

/**
 * The item that an arrow key leads to, by where the items are on the screen. Up and down go round at
 * the ends.
 */
export function findNeighbour(
  items: HTMLElement[],
  current: HTMLElement | undefined,
  direction: Direction,
): HTMLElement | undefined {
  const first = items[0];
  const last = items.at(-1);
  if (direction === 'home') return first;
  if (direction === 'end') return last;
  if (!current) return direction === 'up' ? last : first;

  const from = current.getBoundingClientRect();
  let nearest: HTMLElement | undefined;
  let nearestDistance = Number.POSITIVE_INFINITY;
  for (const item of items) {
    const to = item.getBoundingClientRect();
    const down = to.top - from.top;
    const right = to.left - from.left;
    const [ahead, aside] = {
      up: [-down, right],
      down: [down, right],
      left: [-right, down],
      right: [right, down],
    }[direction];
    // Rows first: an item in line is nearer than one that is closer but to the side.
    const distance = (ahead ?? 0) + Math.abs(aside ?? 0) * 3;
    if ((ahead ?? 0) > 1 && distance < nearestDistance) {
      nearest = item;
      nearestDistance = distance;
    }
  }
  if (nearest) return nearest;
  if (direction === 'up') return last;
  return direction === 'down' ? first : current;
}
