import type { ClipboardEvent, CSSProperties, KeyboardEvent, MouseEvent, ReactNode } from 'react';
import type {
  Data,
  Decoration,
  Document,
  Element,
  Injection,
  Mark,
  Node,
  Operation,
  Selection,
  SelectionTrigger,
  Value,
} from '../model/index.ts';
import type { Controller } from './Controller.ts';
import type { GetState, SetState } from './StateMachine.ts';

/** Runs the rest of the chain; null when no plug-in is left. */
export type Next<Result> = () => Result | null;

/** Gets the arguments of the call, then the controller and `next`, and returns `next()` for what it leaves to others. */
export type Hook<Args extends unknown[], Result = unknown> = (
  ...args: [...args: Args, controller: Controller, next: Next<Result>]
) => Result | null | undefined;

export interface CallByName {
  type: string;
  args: readonly unknown[];
}

export interface Action<Payload = unknown> {
  type: string;
  payload: Payload;
}

/** Repairs a node through commands. */
export type Normalizer = (controller: Controller) => unknown;

export interface ChildRange {
  start: number;
  end: number;
}

export interface GroupRecord {
  type: string;
  data: Data;
}

export interface PerfEvent {
  type: string;
  duration: number;
  dropped: boolean;
}

export interface RenderNodeProps {
  attributes: Readonly<Record<string, unknown>>;
  node: Node;
  children: () => ReactNode;
}

export interface RenderMarkProps {
  parent: Element;
  node: Node;
  offset: number;
  composing: boolean;
  mark: Mark;
  marks: readonly Mark[];
  text: string;
  children: () => ReactNode;
}

/**
 * The places where plug-ins join in. Modules that run further hooks add them by declaration merging.
 */
export interface Hooks {
  onConstruct: Hook<[]>;
  /** Before a batch goes to the host. */
  onChange: Hook<[]>;
  onCleanup: Hook<[]>;
  /** The value was replaced by an earlier or a foreign one. */
  onResetValue: Hook<[value: Value]>;

  onApplyOperation: Hook<[operation: Operation]>;
  /** Returns the operation to apply. */
  mapOperation: Hook<[operation: Operation], Operation>;
  onBeforeApplyOperation: Hook<[operation: Operation]>;
  /** Returns a repair, or nothing for a valid node. */
  normalizeNode: Hook<[node: Node], Normalizer>;

  onCommand: Hook<[call: CallByName]>;
  onQuery: Hook<[call: CallByName]>;
  onAction: Hook<[action: Action]>;

  decorateNode: Hook<[element: Element], readonly Decoration[]>;
  injectToNode: Hook<[element: Element], readonly Injection[]>;
  groupNodes: Hook<
    [range: ChildRange, context: { parent: Element; groups: readonly Element[] }],
    { node: Node; remainedRange: ChildRange }
  >;
  generateGroup: Hook<[element: Element], GroupRecord>;
  getNodeStyle: Hook<[{ node: Node; docStyle: unknown }], CSSProperties>;

  renderEditable: Hook<[props: object], ReactNode>;
  renderContent: Hook<[props: object], ReactNode>;
  renderNode: Hook<[props: RenderNodeProps], ReactNode>;
  renderMark: Hook<[props: RenderMarkProps], ReactNode>;
  renderCaret: Hook<[{ position: unknown; color: string }], ReactNode>;
  renderRemoteCaret: Hook<[{ selection: Selection; position: unknown }], ReactNode>;
  renderSelectionWidgets: Hook<[props: { appearance: unknown }], ReactNode>;

  onClick: Hook<[event: MouseEvent]>;
  onMouseDown: Hook<[event: MouseEvent]>;
  onContextMenu: Hook<[event: MouseEvent]>;
  onKeyDown: Hook<[event: KeyboardEvent]>;
  onCopy: Hook<[event: ClipboardEvent]>;
  onCut: Hook<[event: ClipboardEvent]>;
  onPaste: Hook<[event: ClipboardEvent]>;

  onOstrandFocus: Hook<[]>;
  onOstrandBlur: Hook<[]>;
  onOstrandInput: Hook<[event: { detail: { type: string; data?: string } }]>;
  onOstrandSelect: Hook<[event: { detail: { selection: Selection; trigger?: SelectionTrigger } }]>;
  onOstrandComposingChange: Hook<[text?: string]>;
  onOstrandCopy: Hook<[event: unknown]>;
  onOstrandCut: Hook<[event: unknown]>;
  /** Gets the value from before the cut. */
  onOstrandAfterCut: Hook<[value: Value]>;
  onOstrandPaste: Hook<[event: unknown]>;
  beforeSetData: Hook<
    [{ scene: string }, context: { fragment: Document; customItems: readonly unknown[] }]
  >;
  onOstrandPerf: Hook<[event: PerfEvent]>;
}

export type HookName = keyof Hooks;
export type HookResult<Name extends HookName> = ReturnType<Hooks[Name]>;
export type HookArgs<Name extends HookName> =
  Parameters<Hooks[Name]> extends [...infer Args, Controller, Next<unknown>] ? Args : never;

// biome-ignore lint/suspicious/noExplicitAny: each command has arguments of its own.
export type PluginCommand = (controller: Controller, ...args: any[]) => unknown;
export type PluginQuery = PluginCommand;
// biome-ignore lint/suspicious/noExplicitAny: each action has a payload of its own.
export type ActionCreator = (...args: any[]) => Action;
export type ActionTest = (action: Action | null | undefined) => boolean;

export type Table<Entry> = Readonly<Record<string, Entry>>;

/**
 * What a capability adds to the editor. Bare names of commands and actions belong to the first
 * plug-in that has them; wrapped in an object, `{ command }`, an entry is registered as "key:name".
 */
export interface Plugin extends Partial<Hooks> {
  key?: string;
  models?: readonly never[];
  commands?: Table<PluginCommand | { command: PluginCommand }>;
  queries?: Table<PluginQuery>;
  actions?: Table<ActionCreator | { action: ActionCreator }>;
  isActions?: Table<ActionTest | { isAction: ActionTest }>;
  /** Element definitions. */
  schemas?: unknown;
  /** Rules that documents are checked against and repaired by. */
  schema?: unknown;
  /** Converters of marks for the serializers. */
  leaf?: unknown;
  /** Returns the plug-in's part of the controller's store. */
  initControllerStore?: (set: SetState, get: GetState) => object;
}
