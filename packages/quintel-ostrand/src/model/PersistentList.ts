/** Lists up to this length are better off as plain arrays. */
const maxArray = 64;
/** How many items a leaf has at most, and how many parts a branch. */
const maxWidth = 32;

interface Leaf<Item> {
  readonly size: number;
  readonly items: readonly Item[];
  readonly parts?: undefined;
}

interface Branch<Item> {
  readonly size: number;
  readonly parts: readonly Tree<Item>[];
}

type Tree<Item> = Leaf<Item> | Branch<Item>;

/**
 * A list that never changes and shares most of its memory with its changed copies: an edit of a long
 * document copies a few dozen places, not all of its paragraphs.
 */
export class PersistentList<Item> {
  readonly tree: Tree<Item>;
  #array: readonly Item[] | undefined;
  /** The leaf read last: an edit looks its place up several times, and a frame reads neighbours. */
  #recentItems: readonly Item[] = [];
  #recentStart = 0;

  private constructor(tree: Tree<Item>) {
    this.tree = tree;
    Object.freeze(this);
  }

  static from<Item>(items: readonly Item[]): PersistentList<Item> {
    let trees: Tree<Item>[] = cut(items).map(createLeaf);
    while (trees.length > 1) trees = cut(trees).map(createBranch);
    return new PersistentList(trees[0] ?? createLeaf([]));
  }

  get length(): number {
    return this.tree.size;
  }

  /** Made when somebody asks for it: most versions of a document are never read whole. */
  toArray(): readonly Item[] {
    if (!this.#array) {
      const items: Item[] = [];
      collect(this.tree, items);
      this.#array = Object.freeze(items);
    }
    return this.#array;
  }

  at(index: number): Item | undefined {
    const place = index - this.#recentStart;
    if (place >= 0 && place < this.#recentItems.length) return this.#recentItems[place];
    return this.#find(index);
  }

  #find(index: number): Item | undefined {
    let tree = this.tree;
    let left = index;
    if (left < 0 || left >= tree.size) return undefined;
    while (tree.parts) {
      for (const part of tree.parts) {
        tree = part;
        if (left < part.size) break;
        left -= part.size;
      }
    }
    this.#recentItems = tree.items;
    this.#recentStart = index - left;
    return tree.items[left];
  }

  set(index: number, item: Item): PersistentList<Item> {
    return new PersistentList(setIn(this.tree, index, item));
  }

  splice(start: number, deleteCount: number, items: readonly Item[] = []): PersistentList<Item> {
    if (deleteCount + items.length > maxWidth) {
      return PersistentList.from(spliceArray(this.toArray(), start, deleteCount, items));
    }
    let list: PersistentList<Item> = this;
    for (let count = Math.min(deleteCount, this.length - start); count > 0; count -= 1) {
      list = list.#edit(start, (each, place) => each.toSpliced(place, 1));
    }
    const end = Math.min(start, list.length);
    if (items.length === 0) return list;
    return list.#edit(end, (each, place) => each.toSpliced(place, 0, ...items), true);
  }

  #edit(index: number, change: Change<Item>, isInsertion = false): PersistentList<Item> {
    const trees = edit(this.tree, index, change, isInsertion);
    const [first = createLeaf<Item>([]), ...others] = trees;
    return new PersistentList(others.length > 0 ? createBranch(trees) : first);
  }
}

/** The commonest edit, and the only one that keeps all sizes. */
function setIn<Item>(tree: Tree<Item>, index: number, item: Item): Tree<Item> {
  const { size, parts } = tree;
  if (!parts) return { size, items: tree.items.with(index, item) };
  let left = index;
  let place = 0;
  let part = parts[0] as Tree<Item>;
  while (left >= part.size) {
    left -= part.size;
    place += 1;
    part = parts[place] as Tree<Item>;
  }
  return { size, parts: parts.with(place, setIn(part, left, item)) };
}

type Change<Item> = (items: readonly Item[], place: number) => readonly Item[];

/** Returns what takes the place of the tree: nothing for an emptied one, two for one that is full. */
function edit<Item>(
  tree: Tree<Item>,
  index: number,
  change: Change<Item>,
  isInsertion: boolean,
): Tree<Item>[] {
  if (!tree.parts) return createAll(change(tree.items, index), createLeaf);
  const { parts } = tree;
  let left = index;
  let place = 0;
  for (; place < parts.length - 1; place += 1) {
    const { size } = parts[place] as Tree<Item>;
    if (left < size || (isInsertion && left === size)) break;
    left -= size;
  }
  const changed = edit(parts[place] as Tree<Item>, left, change, isInsertion);
  const [only] = changed;
  const isSingle = only && changed.length === 1;
  if (isSingle) {
    const size = tree.size - (parts[place] as Tree<Item>).size + only.size;
    return [{ size, parts: parts.with(place, only) }];
  }
  return createAll(parts.toSpliced(place, 1, ...changed), createBranch);
}

/** Most edits leave a list that needs no cut. */
function createAll<Part, Item>(
  parts: readonly Part[],
  create: (parts: readonly Part[]) => Tree<Item>,
): Tree<Item>[] {
  const isWhole = parts.length > 0 && parts.length <= maxWidth;
  return isWhole ? [create(parts)] : cut(parts).map(create);
}

const createLeaf = <Item>(items: readonly Item[]): Tree<Item> => ({ size: items.length, items });

function createBranch<Item>(parts: readonly Tree<Item>[]): Tree<Item> {
  let size = 0;
  for (const part of parts) size += part.size;
  return { size, parts };
}

/** A list that is too long becomes several of about the same length. */
function cut<Item>(items: readonly Item[]): (readonly Item[])[] {
  if (items.length === 0) return [];
  if (items.length <= maxWidth) return [items];
  const size = Math.ceil(items.length / Math.ceil((items.length * 4) / (maxWidth * 3)));
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) =>
    items.slice(index * size, (index + 1) * size),
  );
}

function collect<Item>(tree: Tree<Item>, items: Item[]): void {
  if (tree.parts) for (const part of tree.parts) collect(part, items);
  else for (const item of tree.items) items.push(item);
}

/** A list of any length. */
export type List<Item> = readonly Item[] | PersistentList<Item>;

export const toList = <Item>(items: List<Item>): List<Item> =>
  items instanceof PersistentList || items.length <= maxArray ? items : PersistentList.from(items);

export const toArray = <Item>(list: List<Item>): readonly Item[] =>
  list instanceof PersistentList ? list.toArray() : list;

export const getAt = <Item>(list: List<Item>, index: number): Item | undefined =>
  list instanceof PersistentList ? list.at(index) : list[index];

export const setAt = <Item>(list: List<Item>, index: number, item: Item): List<Item> =>
  list instanceof PersistentList ? list.set(index, item) : list.with(index, item);

export const splice = <Item>(
  list: List<Item>,
  start: number,
  deleteCount: number,
  items: readonly Item[],
): List<Item> =>
  list instanceof PersistentList
    ? list.splice(start, deleteCount, items)
    : spliceArray(list, start, deleteCount, items);

/** Unlike `toSpliced`, it takes any number of items, and isn't slower with frozen arrays. */
function spliceArray<Item>(
  array: readonly Item[],
  start: number,
  deleteCount: number,
  items: readonly Item[],
): readonly Item[] {
  const result: Item[] = [];
  const end = Math.min(start, array.length);
  for (let index = 0; index < end; index += 1) result.push(array[index] as Item);
  for (const item of items) result.push(item);
  for (let index = end + deleteCount; index < array.length; index += 1) {
    result.push(array[index] as Item);
  }
  return result;
}

/** In how many items at the start, and then at the end, two lists are the same. */
export function countCommonItems<Item>(
  a: List<Item>,
  b: List<Item>,
): { atStart: number; atEnd: number } {
  if (a === b) return { atStart: a.length, atEnd: 0 };
  const shorter = Math.min(a.length, b.length);
  const hasTrees = a instanceof PersistentList && b instanceof PersistentList;
  // Versions of a list share their trees. What these don't tell, the items do.
  let atStart = hasTrees ? Math.min(countCommon(a.tree, b.tree, 0), shorter) : 0;
  while (atStart < shorter && getAt(a, atStart) === getAt(b, atStart)) atStart += 1;
  const left = shorter - atStart;
  let atEnd = hasTrees ? Math.min(countCommon(a.tree, b.tree, -1), left) : 0;
  while (atEnd < left && getAt(a, a.length - 1 - atEnd) === getAt(b, b.length - 1 - atEnd)) {
    atEnd += 1;
  }
  return { atStart, atEnd };
}

function countCommon<Item>(a: Tree<Item>, b: Tree<Item>, from: 0 | -1): number {
  if (a === b) return a.size;
  if (!a.parts || !b.parts) return 0;
  let count = 0;
  for (let place = 0; place < Math.min(a.parts.length, b.parts.length); place += 1) {
    const at = from === 0 ? place : -1 - place;
    const [one, other] = [a.parts.at(at), b.parts.at(at)];
    if (!one || !other) break;
    count += countCommon(one, other, from);
    if (one !== other) break;
  }
  return count;
}
