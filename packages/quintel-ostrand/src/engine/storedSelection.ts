/*
 * Converts a selection to a form that names its nodes by path, and back by looking up the keys
 * that the given document has at those paths.
 */
import { type AnyPoint, type Document, type NodePath, Selection } from '../model/index.ts';

export interface StoredPoint {
  path: NodePath | null;
  key?: string;
  offset?: number;
  edge?: string;
}

/** A selection that outlives the keys of its nodes. */
export interface StoredSelection {
  anchor: StoredPoint;
  focus: StoredPoint;
}

export function serializeSelection(
  document: Document,
  { anchor, focus }: Selection,
): StoredSelection {
  const serialize = (point: AnyPoint): StoredPoint => {
    const path = point.getPathIn(document);
    // The key is kept just where no path was found, as the last hint to the node.
    return { ...point.toJSON({ preserveKeys: path === null }), path };
  };
  return { anchor: serialize(anchor), focus: serialize(focus) };
}

export function deserializeSelection(
  document: Document,
  { anchor, focus }: StoredSelection,
): Selection {
  // An empty path is truthy and is still looked up; null falls back to the stored point.
  const resolve = ({ path, ...point }: StoredPoint) =>
    path ? { ...point, key: document.assertNodeByPath(path).key } : point;
  return Selection.fromJSON({ anchor: resolve(anchor), focus: resolve(focus) });
}
