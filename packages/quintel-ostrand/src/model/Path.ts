/** The indexes of the children that lead from an element to a node below it. */
export type NodePath = readonly number[];

const isPrefix = (a: NodePath, b: NodePath) => a.every((index, depth) => b[depth] === index);

function shift(path: NodePath, count: number, at: number): NodePath {
  return path.map((index, depth) => (depth === at ? index + count : index));
}

export const Path = {
  /** Returns null for an ancestor and its descendant. */
  compare(path: NodePath, target: NodePath): -1 | 0 | 1 | null {
    const depth = path.findIndex((index, i) => i < target.length && index !== target[i]);
    if (depth >= 0) return (path[depth] ?? 0) < (target[depth] ?? 0) ? -1 : 1;
    return path.length === target.length ? 0 : null;
  },

  parent: (path: NodePath): NodePath => path.slice(0, -1),
  isEqual: (a: NodePath, b: NodePath) => a.length === b.length && isPrefix(a, b),
  isAncestor: (a: NodePath, b: NodePath) => a.length < b.length && isPrefix(a, b),
  isBefore: (a: NodePath, b: NodePath) => Path.compare(a, b) === -1,
  isAfter: (a: NodePath, b: NodePath) => Path.compare(a, b) === 1,
  isSibling: (a: NodePath, b: NodePath) => a.length === b.length && isPrefix(a.slice(0, -1), b),

  /** Whether taking `a` out moves the branch of `b` one place down. */
  isYounger(a: NodePath, b: NodePath): boolean {
    const depth = a.length - 1;
    return (
      depth >= 0 &&
      b.length > depth &&
      isPrefix(a.slice(0, -1), b) &&
      (a[depth] ?? 0) < (b[depth] ?? 0)
    );
  },

  /** The place of a moved node afterwards. Only between siblings is `newPath` that place itself. */
  getMoveTarget(path: NodePath, newPath: NodePath): NodePath {
    const isShifted = Path.isYounger(path, newPath) && !Path.isSibling(path, newPath);
    return isShifted ? Path.decrement(newPath, 1, path.length - 1) : newPath;
  },

  increment: (path: NodePath, count = 1, at = path.length - 1) => shift(path, count, at),
  decrement: (path: NodePath, count = 1, at = path.length - 1) => shift(path, -count, at),

  common(a: NodePath, b: NodePath): NodePath {
    const depth = a.findIndex((index, i) => b[i] !== index);
    return depth < 0 ? a : a.slice(0, depth);
  },

  link: (a: NodePath, b: NodePath): NodePath => [...a, ...b],
  isRoot: (path: NodePath) => path.length === 0,

  /** The root first. */
  ancestors: (path: NodePath): NodePath[] => path.map((_, depth) => path.slice(0, depth)),
};
