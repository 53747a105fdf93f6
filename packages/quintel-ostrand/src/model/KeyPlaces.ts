import type { NodePath } from './Path.ts';

interface Keyed {
  readonly key: string;
}

interface Parent extends Keyed {
  readonly nodes: readonly Keyed[];
  getChild(index: number): Keyed | undefined;
}

const isParent = (node: Keyed | undefined): node is Parent => node !== undefined && 'nodes' in node;

interface Place {
  parent: string;
  /** Where it was when somebody looked last. Siblings may have come or gone since. */
  index: number;
}

/** How far from its last index a node is looked for before its siblings are counted. */
const nearby = 32;

/** Some children of one node that others take the place of. */
export interface ChildrenChange {
  parentKey: string;
  index: number;
  removed: readonly Keyed[];
  added: readonly Keyed[];
}

/**
 * Where each node of a tree hangs. An edit changes the table in place and passes it on to the new
 * tree. The older one still finds most of its nodes with it, but can't tell which it doesn't have.
 */
export class KeyPlaces {
  readonly #places = new Map<string, Place>();
  #owner: Parent;
  /** How many of the owner's children the table has. A search goes on from there. */
  #known = 0;
  /** How far the last long paste or cut moved what stands behind it. */
  #shift = 0;

  constructor(root: Parent) {
    this.#owner = root;
  }

  isOwnedBy(root: Parent): boolean {
    return this.#owner === root;
  }

  moveTo(root: Parent, change?: ChildrenChange): void {
    if (change) {
      this.#readUpTo();
      for (const node of change.removed) this.#remove(node);
      for (const [offset, node] of change.added.entries()) {
        this.#add(node, change.parentKey, change.index + offset);
      }
      this.#known = Infinity;
      const shift = change.added.length - change.removed.length;
      if (Math.abs(shift) > nearby) this.#shift = shift;
    }
    this.#owner = root;
  }

  /** The table names the way up; on the way down, each step is checked against the tree itself. */
  find(root: Parent, key: string): NodePath | null {
    const path: number[] = [];
    return this.#descend(root, key, path) ? path : null;
  }

  #descend(root: Parent, key: string, path: number[]): Keyed | undefined {
    if (key === root.key) return root;
    const place = this.#getPlace(key);
    const parent = place && this.#descend(root, place.parent, path);
    const index = isParent(parent) && place ? this.#findIndex(parent, key, place) : -1;
    if (index < 0 || !isParent(parent)) return undefined;
    path.push(index);
    return parent.getChild(index);
  }

  #getPlace(key: string): Place | undefined {
    return this.#places.get(key) ?? this.#readUpTo(key);
  }

  /** Reads the tree until it finds the key: what a long document shows first is at its start. */
  #readUpTo(key?: string): Place | undefined {
    if (this.#known === Infinity) return undefined;
    const { key: rootKey, nodes } = this.#owner;
    while (this.#known < nodes.length) {
      this.#add(nodes[this.#known] as Keyed, rootKey, this.#known);
      this.#known += 1;
      const place = key === undefined ? undefined : this.#places.get(key);
      if (place) return place;
    }
    this.#known = Infinity;
    return undefined;
  }

  #add(node: Keyed, parent: string, index: number): void {
    this.#places.set(node.key, { parent, index });
    if (!isParent(node)) return;
    const { key, nodes } = node;
    for (let childIndex = 0; childIndex < nodes.length; childIndex += 1) {
      this.#add(nodes[childIndex] as Keyed, key, childIndex);
    }
  }

  #remove(node: Keyed): void {
    this.#places.delete(node.key);
    if (isParent(node)) for (const child of node.nodes) this.#remove(child);
  }

  #findIndex(parent: Parent, key: string, place: Place): number {
    const { index } = place;
    if (parent.getChild(index)?.key === key) return index;
    if (parent.getChild(index + this.#shift)?.key === key) {
      place.index = index + this.#shift;
      return place.index;
    }
    for (let distance = 1; distance <= nearby; distance += 1) {
      for (const candidate of [index - distance, index + distance]) {
        if (parent.getChild(candidate)?.key !== key) continue;
        place.index = candidate;
        return candidate;
      }
    }
    for (const [current, child] of parent.nodes.entries()) {
      const childPlace = this.#places.get(child.key);
      if (childPlace?.parent === parent.key) childPlace.index = current;
    }
    return parent.getChild(place.index)?.key === key ? place.index : -1;
  }
}
