/*
 * Describes changes to a document as plain data and derives from each the change that undoes it.
 * An operation first goes through `complete` with the document as it is before the change, which
 * records old leaves, nodes or properties and limits places beyond the end. `invert` then works
 * without a document: it picks the opposite kind, adjusts paths to the state after the change and
 * passes the record on as `restore`. Such an inverse has no record of its own, so it has to be
 * completed in turn before it is inverted.
 */
import type { ElementFields, Node } from './Element.ts';
import { countChildren, type Element } from './Element.ts';
import type { Leaf } from './Leaf.ts';
import type { Mark, MarkFields } from './Mark.ts';
import { type NodePath, Path } from './Path.ts';
import type { Selection } from './Selection.ts';
import { Text } from './Text.ts';

/**
 * The `Operation` union spells these strings out again and isn't derived from them, so a new kind
 * has to be added in both places.
 */
export const OperationType = {
  InsertText: 'insert_text',
  RemoveText: 'remove_text',
  AddMark: 'add_mark',
  RemoveMark: 'remove_mark',
  SetMark: 'set_mark',
  InsertNode: 'insert_node',
  RemoveNode: 'remove_node',
  MoveNode: 'move_node',
  SplitNode: 'split_node',
  MergeNode: 'merge_node',
  SetNode: 'set_node',
  SetSelection: 'set_selection',
  Noop: 'noop',
} as const;

export type OperationType = (typeof OperationType)[keyof typeof OperationType];

/** What the controller adds: why something changed, and what it belongs to. */
interface Stamps {
  /**
   * Both stamps are carried over to the inverse.
   */
  intent?: string;
  context?: string;
}

/**
 * `Operation.complete` notes what was there before, and an inverse restores exactly that: marks and
 * empty leaves would otherwise differ after an undo.
 */
interface TextEdit {
  path: NodePath;
  offset: number;
  /**
   * `complete` fills `before`, and `invert` hands it on as `restore`.
   */
  before?: readonly Leaf[];
  restore?: readonly Leaf[];
}

/**
 * A name that is absent means that the property stays as it is, which differs from one present
 * with the value undefined.
 */
export type NodeProperties = Partial<Pick<ElementFields, 'type' | 'data'>>;

export type Operation = Stamps &
  (
    | (TextEdit & { type: 'insert_text' | 'remove_text'; text: string; marks?: readonly Mark[] })
    | (TextEdit & { type: 'add_mark' | 'remove_mark'; length: number; mark: Mark })
    | (TextEdit & {
        type: 'set_mark';
        length: number;
        mark: Mark;
        properties: Partial<MarkFields>;
      })
    | { type: 'insert_node' | 'remove_node'; path: NodePath; node: Node }
    | { type: 'move_node'; path: NodePath; newPath: NodePath }
    | {
        type: 'split_node';
        path: NodePath;
        position: number;
        properties?: NodeProperties;
        /** The node before the split. */
        node?: Node;
        restore?: readonly [Node, Node];
      }
    | {
        type: 'merge_node';
        path: NodePath;
        /** The two nodes before they were joined. */
        nodes?: readonly [Node, Node];
        restore?: Node;
      }
    | { type: 'set_node'; path: NodePath; properties: NodeProperties; previous?: NodeProperties }
    | { type: 'set_selection'; selection: Selection; prevSelection: Selection }
    | { type: 'noop' }
  );

export type Insertion = Operation & { type: 'insert_node' };

export type OperationOf<Type extends Operation['type']> = Extract<Operation, { type: Type }>;

export const Operation = {
  /** Adds what `invert` needs from the document that the operation is about to change. */
  complete(operation: Operation, document: Element): Operation {
    switch (operation.type) {
      case 'insert_text':
      case 'remove_text':
      case 'add_mark':
      case 'remove_mark':
      case 'set_mark':
        // Holds all leaves of the text, not just the edited stretch. They are immutable, so
        // keeping a reference is enough.
        return { ...operation, before: document.assertTextByPath(operation.path).leaves };
      case 'insert_node': {
        const path = limitPlace(operation.path, document);
        // `limitPlace` returns the very same path if there was nothing to limit.
        return path === operation.path ? operation : { ...operation, path };
      }
      case 'move_node': {
        const { path, newPath } = operation;
        // Among siblings the node leaves its own parent first, so the last place is one lower.
        // With three children, a move from [0] to [5] ends at [2]; a node from elsewhere could go
        // to [3].
        const isLeaving = Path.isSibling(path, newPath);
        return { ...operation, newPath: limitPlace(newPath, document, isLeaving ? 1 : 0) };
      }
      case 'remove_node':
        return { ...operation, node: document.assertNodeByPath(operation.path) };
      case 'split_node':
        return { ...operation, node: document.assertNodeByPath(operation.path) };
      case 'merge_node': {
        const previous = document.getPreviousSiblingByPath(operation.path);
        const node = document.getNodeByPath(operation.path);
        // Without a previous sibling nothing is recorded, and the operation stays as it was.
        return previous && node ? { ...operation, nodes: [previous, node] } : operation;
      }
      case 'set_node': {
        const { type, data } = document.assertElementByPath(operation.path);
        const { properties } = operation;
        // Notes only the names that are about to be set, so that undoing a change of `type` leaves
        // `data` alone.
        const previous = {
          ...('type' in properties && { type }),
          ...('data' in properties && { data }),
        };
        return { ...operation, previous };
      }
      default:
        return operation;
    }
  },

  /** The operation that undoes a completed one. */
  invert(operation: Operation): Operation {
    switch (operation.type) {
      case 'insert_text':
        return invertText({ ...operation, type: 'remove_text' });
      case 'remove_text':
        return invertText({ ...operation, type: 'insert_text' });
      case 'add_mark':
        return invertText({ ...operation, type: 'remove_mark' });
      case 'remove_mark':
        return invertText({ ...operation, type: 'add_mark' });
      case 'set_mark': {
        const { mark, properties } = operation;
        const { type, data } = mark;
        // After the edit the text carries the merged mark, so the inverse has to look for that
        // one. Its properties name both the old type and the old data, whichever of them was
        // changed.
        return invertText({
          ...operation,
          mark: mark.merge(properties),
          properties: { type, data },
        });
      }
      case 'insert_node':
        return { ...operation, type: 'remove_node' };
      case 'remove_node':
        return { ...operation, type: 'insert_node' };
      case 'move_node':
        return { ...operation, ...invertMove(operation) };
      case 'split_node': {
        // Takes out what belongs to the split alone; what is left are the stamps. The second half
        // stands right behind the first, so a split at [2] is undone by a merge at [3].
        const { path, node, position: _, properties: __, restore: ___, ...stamps } = operation;
        return {
          ...stamps,
          type: 'merge_node',
          path: Path.increment(path),
          ...(node && { restore: node }),
        };
      }
      case 'merge_node': {
        const { path, nodes, restore: _, ...stamps } = operation;
        const [previous] = nodes ?? [];
        return {
          ...stamps,
          type: 'split_node',
          path: Path.decrement(path),
          position: previous instanceof Text ? previous.text.length : countChildren(previous),
          ...(nodes && { restore: nodes }),
        };
      }
      case 'set_node': {
        // An operation that wasn't completed gets an inverse that sets nothing.
        const { properties, previous = {} } = operation;
        return { ...operation, properties: previous, previous: properties };
      }
      case 'set_selection': {
        const { selection, prevSelection } = operation;
        return { ...operation, selection: prevSelection, prevSelection: selection };
      }
      case 'noop':
        return operation;
    }
  },
};

/** A place behind the last child is the end, and the inverse has to find the node there. */
function limitPlace(path: NodePath, document: Element, leaving = 0): NodePath {
  const { length } = document.assertElementByPath(Path.parent(path)).children;
  const end = length - leaving;
  // A place equal to `end` is valid and means behind the last child. Only a greater one is
  // replaced: [0, 9] becomes [0, 2] if the parent has two children.
  return (path.at(-1) ?? 0) > end ? [...Path.parent(path), end] : path;
}

function invertText<Edit extends TextEdit>(edit: Edit): Edit {
  // Drops an old `restore`, which belonged to the edit being undone, and puts the leaves from
  // before that edit in its place.
  const { before, restore: _, ...rest } = edit;
  return { ...rest, ...(before && { restore: before }) } as Edit;
}

/** Where the node went, and the place that brings it back. */
function invertMove({ path, newPath }: { path: NodePath; newPath: NodePath }) {
  const target = Path.getMoveTarget(path, newPath);
  // `path` counts without the moved node, which stands at `target` when the move back begins.
  const depth = target.length - 1;
  // True if the node now stands before, and at a higher level than, the branch it came from, which
  // has thus moved up by one. Moving [1, 0] to [1] pushes the old parent to [2], so the way back
  // is from [1] to [2, 0]. At equal depth no such step is needed, since a place among siblings is
  // already the final one.
  const isBehind =
    path.length > target.length &&
    Path.isEqual(Path.parent(target), path.slice(0, depth)) &&
    (path[depth] ?? 0) >= (target[depth] ?? 0);
  return { path: target, newPath: isBehind ? Path.increment(path, 1, depth) : path };
}
