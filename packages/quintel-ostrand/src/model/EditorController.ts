import type { Node } from './Element.ts';
import type { NodeQueries } from './nodeEdges.ts';
import type { Operation } from './Operation.ts';
import type { Decoration } from './overlays.ts';
import type { NodePath } from './Path.ts';
import type { Value } from './Value.ts';

export type Query<Args extends unknown[], Result> = (
  controller: EditorController,
  ...args: Args
) => Result;

export type Command<Args extends unknown[]> = (
  controller: EditorController,
  ...args: Args
) => unknown;

export interface SetValueOptions {
  clearOperations?: boolean;
  clearHots?: boolean;
  normalize?: boolean;
}

/** What commands and queries see of the controller that runs them. */
export interface EditorController extends NodeQueries {
  readonly value: Value;

  /** Calls a function with the controller, or asks the plug-ins by name. */
  query<Args extends unknown[], Result>(query: Query<Args, Result>, ...args: Args): Result;
  query(name: string, ...args: unknown[]): unknown;

  /** Runs a function with the controller, or a registered command, and then repairs what changed. */
  command<Args extends unknown[]>(command: Command<Args>, ...args: Args): this;
  command(name: string, ...args: unknown[]): this;

  applyOperation(operation: Operation): this;
  /**
   * Inserts nodes, the first one at the path: the same as an operation for each of them, but quicker
   * for the thousands of a long paste.
   */
  insertSiblings(path: NodePath, nodes: readonly Node[]): this;
  setValue(value: Value, options?: SetValueOptions): this;
  setIsFocused(isFocused: boolean): this;
  setDecorations(decorations: readonly Decoration[]): this;
  withoutNormalizing(fn: (controller: this) => void): this;
  /** Every operation of the function carries the context. */
  withOpContext(context: string, fn: () => void): this;
}
