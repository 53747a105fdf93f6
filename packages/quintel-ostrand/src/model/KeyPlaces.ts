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

  constructor(root: Parent) {
    this.#owner = root;
    for (const [index, node] of root.nodes.entries()) this.#add(node, root.key, index);
  }

  isOwnedBy(root: Parent): boolean {
    return this.#owner === root;
  }

  moveTo(root: Parent, change?: ChildrenChange): void {
    if (change) {
      for (const node of change.removed) this.#remove(node);
      for (const [offset, node] of change.added.entries()) {
        this.#add(node, change.parentKey, change.index + offset);
      }
    }
    this.#owner = root;
  }

  /** The table names the way up; on the way down, each step is checked against the tree itself. */
  find(root: Parent, key: string): NodePath | null {
    const keys: string[] = [];
    for (let current = key; current !== root.key; ) {
      const place = this.#places.get(current);
      if (!place) return null;
      keys.push(current);
      current = place.parent;
    }
    const path: number[] = [];
    let node: Keyed | undefined = root;
    for (const childKey of keys.reverse()) {
      const index: number = isParent(node) ? this.#findIndex(node, childKey) : -1;
      if (index < 0 || !isParent(node)) return null;
      path.push(index);
      node = node.getChild(index);
    }
    return path;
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

  #findIndex(parent: Parent, key: string): number {
    const place = this.#places.get(key);
    if (!place) return -1;
    const { index } = place;
    if (parent.getChild(index)?.key === key) return index;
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
