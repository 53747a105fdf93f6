/** An event's place in its column, in pixels. */
export interface Extent {
  top: number;
  height: number;
}

/** `left` and `width` are percentages of what remains of the column after `indent` steps. */
export interface Placement extends Extent {
  indent: number;
  left: number;
  width: number;
}

/** The room that an event keeps for its title before a later event may lie on top of it. */
const titleHeight = 52;
const maxIndent = 3;

const bottomOf = ({ top, height }: Extent) => top + height;
/** Absorbs rounding errors, so that back-to-back events don't collide. */
const isOver = (earlier: Extent, later: Extent) => bottomOf(earlier) - later.top < 0.01;
const collide = (a: Extent, b: Extent) => !isOver(a, b) && !isOver(b, a);

interface Cluster<Item> {
  indent: number;
  lanes: Item[][];
}

/** Whether `next` can take the cluster's full width without hiding a title or a whole event's end. */
function canCover(cluster: Cluster<Extent>, next: Extent): boolean {
  return cluster.lanes.every((lane, index) => {
    const last = lane.at(-1);
    return !last || isOver(last, next) || (index === 0 && next.top - last.top >= titleHeight);
  });
}

const isRunning = ({ lanes }: Cluster<Extent>, next: Extent) =>
  lanes.some((lane) => lane.some((item) => !isOver(item, next)));

/**
 * Places the events of one day, in painting order. Events that start close together share the
 * width; one that starts well into a long event is indented over it instead, which keeps both wide.
 */
export function layOutDayEvents<Item extends Extent>(items: readonly Item[]): (Item & Placement)[] {
  const sorted = items.toSorted((a, b) => a.top - b.top || b.height - a.height);
  const clusters: Cluster<Item>[] = [];
  for (const item of sorted) {
    let cluster = clusters.at(-1);
    if (!cluster || canCover(cluster, item)) {
      const below = clusters.findLast((earlier) => isRunning(earlier, item));
      cluster = { indent: below ? below.indent + 1 : 0, lanes: [] };
      clusters.push(cluster);
    }
    const free = cluster.lanes.find((lane) => lane.every((other) => isOver(other, item)));
    if (free) free.push(item);
    else cluster.lanes.push([item]);
  }

  return clusters.flatMap(({ indent, lanes }) =>
    lanes
      .flatMap((lane, index) =>
        lane.map((item) => {
          const blocked = lanes.findIndex(
            (others, position) => position > index && others.some((other) => collide(item, other)),
          );
          const span = (blocked < 0 ? lanes.length : blocked) - index;
          const share = 100 / lanes.length;
          const left = index * share;
          return { ...item, indent: Math.min(indent, maxIndent), left, width: span * share };
        }),
      )
      .sort((a, b) => a.top - b.top),
  );
}
