import type {
  ClipboardEvent,
  CSSProperties,
  DragEvent,
  KeyboardEvent,
  MouseEvent,
  ReactNode,
} from 'react';
import type {
  Data,
  Decoration,
  Document,
  EditorController,
  Element,
  EventSubject,
  Injection,
  Insertion,
  Mark,
  Node,
  Operation,
  Selection,
  SelectionTrigger,
  Subject,
  Subscription,
  Value,
  ValueFields,
} from '../model/index.ts';
import type { ASL } from '../model/serializers/jsonML.ts';
import type { Debounced } from './debounce.ts';
import type { Hot, HotsState, InputData, PendingType, SelectionData } from './heldBatch.ts';
import type { NodeStateMachine } from './NodeStateMachine.ts';
import type { PerfEvent, PerfType } from './PerformanceMarks.ts';
import type { OperationWithValue } from './records.ts';
import type { ControllerState, GetState, SetState, StateMachine } from './StateMachine.ts';

/** What copying and pasting need of the serializers. */
export interface ClipboardSerializer {
  valueToJsonML(value: Value): ASL;
  jsonMLToHTML(content: ASL): string;
  valueToText(value: Value): string;
  htmlToValue(html: string): Value;
}

/** What the view and the plug-ins read of the host's wishes. */
export interface ControllerSettings {
  readOnly: boolean;
  canCopy: boolean;
  /** Where a caret shows although the user can't type. */
  showCaret: { onBlur?: boolean; onReadOnly?: boolean };
  /** The current user, for data that each user has of their own. */
  uid?: string;
  getHotkeys: () => readonly Hotkey[];
  /** The formats that copies are written in, besides the editor's own and plain text. */
  serializer?: ClipboardSerializer;
  /** The host's name, by which its editors find each other's fragments in copied HTML. */
  biz?: string;
  /** Settings of single plug-ins, by the plug-in's name. */
  readonly configs: Readonly<Record<string, unknown>>;
}

export interface Hotkey {
  hotkey: string | readonly string[] | { mac: string; win: string };
  when?: (controller: EngineController) => boolean;
  action: Action;
}

/** What a copy or a paste carries, by type. Plug-ins read it, and add types of their own. */
export interface ClipboardTransfer {
  readonly types: readonly string[];
  getData(type: string): unknown;
  setData(type: string, data: string | File): ClipboardTransfer;
  clearData(type?: string): void;
}

/** A paste as the page reports it, or a copy of it. */
export interface PasteEvent {
  readonly clipboardData: Pick<ClipboardTransfer, 'types' | 'getData'> | null;
  readonly nativeEvent?: EditorClipboardEvent['nativeEvent'];
  preventDefault(): void;
}

/** A copy, cut or paste on its way through the plug-ins. */
export interface EditorClipboardEvent {
  clipboardData: ClipboardTransfer | null;
  /** The page's event; none when a command of the host's copies. */
  readonly nativeEvent: { clipboardData: DataTransfer | null } | undefined;
}

export interface ControllerData {
  value$: Value;
  visibles$: readonly string[];
  domVisibles$: readonly string[];
}

export interface WithoutSavingOptions {
  /** Allows every kind of operation. Only undo may leave the history out of those. */
  __SECRET_INTERNALS_DO_NOT_USE_OR_YOU_WILL_BE_FIRED?: boolean;
}

/**
 * What plug-ins and the parts of the engine see of the controller. A part that belongs to each
 * controller adds its members here by declaration merging, and `Controller` creates it.
 */
export interface EngineController extends EditorController, ControllerSettings {
  /** The operations since the last flush. */
  readonly operations: readonly Operation[];
  /** The same with the fields that were set, and the values around each change. */
  readonly operationWithValues: readonly OperationWithValue[];
  /** How the next paste is meant; plug-ins read it. */
  insertMode: string | undefined;
  clearInsertMode(): void;
  /** Whether the history records what happens. */
  readonly opSaving: boolean;
  /** The context that the next operation gets. */
  readonly opContext: string;
  readonly isDestroyed: boolean;

  run<Name extends HookName>(name: Name, ...args: HookArgs<Name>): HookResult<Name>;
  hasHook(name: HookName): boolean;
  countHooks(name: HookName): number;
  dispatch(name: string, ...args: unknown[]): void;
  isActionFactory(name: string): ActionTest | undefined;

  getState(): ControllerState;
  setState: SetState;
  /** The same state, for components that follow a part of it. */
  readonly store: StateMachine;
  readonly subject: Subject<ControllerData>;
  subscribe<Part>(
    selector: (data: ControllerData) => Part,
    listener: (part: Part, previous: Part) => void,
  ): () => void;
  /** Called when the controller is destroyed. */
  readonly unsubs: (() => void)[];

  setValueField<Name extends keyof ValueFields>(key: Name, field: ValueFields[Name]): this;
  setComposing(composing: string): this;
  setInjections(injections: readonly Injection[]): this;
  setIsFocused(isFocused: boolean): this;
  /** Applies an operation whatever the plug-ins do about operations. */
  privateApplyOperation(operation: Operation): this;

  withCommand(fn: (controller: this) => void): this;
  withoutTracking(fn: () => void): this;
  /** The history doesn't record what happens. Structure can't change this way. */
  withoutSaving(fn: (controller: this) => void, options?: WithoutSavingOptions): this;
  /** The host hears of the change at once, even while typing is held. */
  withoutPending(fn: (controller: this) => void): this;
  withOpIntent(intent: string, fn: () => void): this;
  /** If the function throws, nothing of what it changed remains. */
  atomically(fn: () => void): this;

  flush(): this;
  readonly debouncedFlush: Debounced;
  readonly onPending: ((value: Value) => void) | undefined;

  readonly enableHots: boolean;
  readonly hots: HotsState;
  readonly isPending: boolean;
  readonly pendingType: PendingType | null;
  readonly inputData$: EventSubject<InputData>;
  readonly selectionData$: EventSubject<SelectionData>;
  setHots(hots: readonly Hot[], pendingType: PendingType | null, forceRecalculate?: boolean): this;
  clearHots(): this;
  hasHots(): boolean;
  getHots(): readonly Hot[];
  subscribeHots(listener: (hots: readonly Hot[]) => void): Subscription;
  subscribeHot(node: Node, listener: (data: null) => void): Subscription;
  unsubscribeHot(node: Node, subscription: Subscription): void;
  shouldPrevHotUpdate(previous: Node, next: Node): boolean;

  readonly nodeStateMachine: NodeStateMachine;
  /** Drops the state of the node at the next flush, if the document no longer has it. */
  addNodeKeysToBeCleared(key: string): void;

  perfStart(entry: { type: PerfType; subtype?: string }): void;
  perfEnd(type: PerfType, dropped?: boolean): void;
  perfDrop(type: PerfType, immediately?: boolean): void;
}

/** Runs the rest of the chain; null when no plug-in is left. */
export type Next<Result> = () => Result | null;

/** Gets the arguments of the call, then the controller and `next`, and returns `next()` for what it leaves to others. */
export type Hook<Args extends unknown[], Result = unknown> = (
  ...args: [...args: Args, controller: EngineController, next: Next<Result>]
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
export type Normalizer = (controller: EngineController) => unknown;

export interface ChildRange {
  start: number;
  end: number;
}

export interface GroupRecord {
  type: string;
  data: Data;
}

export interface RenderNodeProps {
  attributes: Readonly<Record<string, unknown>>;
  node: Node;
  children: () => ReactNode;
  /** Whether the selection reaches the node. */
  isSelected: boolean;
}

/** In pixels, relative to the element in which the caret is shown. */
export interface CaretPosition {
  left: number;
  top: number;
  height: number;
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
  /**
   * The same for siblings that are inserted in one step. They only are if every plug-in with the hook
   * above has this one, too.
   */
  onBeforeInsertSiblings: Hook<[operations: readonly Insertion[]]>;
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
  /** Makes an element the owner of a group; only with `enableGroups`. */
  generateGroup: Hook<[element: Element], GroupRecord>;
  getNodeStyle: Hook<[{ node: Node; docStyle: unknown }], CSSProperties>;

  renderEditable: Hook<[props: object], ReactNode>;
  renderContent: Hook<[props: object], ReactNode>;
  renderNode: Hook<[props: RenderNodeProps], ReactNode>;
  renderMark: Hook<[props: RenderMarkProps], ReactNode>;
  renderCaret: Hook<[{ position: CaretPosition; color: string }], ReactNode>;
  renderRemoteCaret: Hook<[{ selection: Selection; position: CaretPosition }], ReactNode>;
  renderSelectionWidgets: Hook<[props: { appearance: unknown }], ReactNode>;

  onClick: Hook<[event: MouseEvent]>;
  onMouseDown: Hook<[event: MouseEvent]>;
  onMouseMove: Hook<[event: MouseEvent]>;
  onDrop: Hook<[event: DragEvent]>;
  onContextMenu: Hook<[event: MouseEvent]>;
  onKeyDown: Hook<[event: KeyboardEvent]>;
  onCopy: Hook<[event: ClipboardEvent]>;
  onCut: Hook<[event: ClipboardEvent]>;
  onPaste: Hook<[event: PasteEvent]>;

  onOstrandFocus: Hook<[]>;
  onOstrandBlur: Hook<[]>;
  onOstrandInput: Hook<[event: { detail: { type: string; data?: string } }]>;
  onOstrandSelect: Hook<[event: { detail: { selection: Selection; trigger?: SelectionTrigger } }]>;
  onOstrandComposingChange: Hook<[text?: string]>;
  onOstrandCopy: Hook<[event: EditorClipboardEvent]>;
  onOstrandCut: Hook<[event: EditorClipboardEvent]>;
  /** Gets the value from before the cut. */
  onOstrandAfterCut: Hook<[value: Value]>;
  onOstrandPaste: Hook<[event: EditorClipboardEvent]>;
  beforeSetData: Hook<
    [{ scene: string }, context: { fragment: Document; customItems: Map<string, string> }]
  >;
  onOstrandPerf: Hook<[event: PerfEvent]>;
}

export type HookName = keyof Hooks;
export type HookResult<Name extends HookName> = ReturnType<Hooks[Name]>;
export type HookArgs<Name extends HookName> =
  Parameters<Hooks[Name]> extends [...infer Args, EngineController, Next<unknown>] ? Args : never;

// biome-ignore lint/suspicious/noExplicitAny: each command has arguments of its own.
export type PluginCommand = (controller: EngineController, ...args: any[]) => unknown;
export type PluginQuery = PluginCommand;
// biome-ignore lint/suspicious/noExplicitAny: each action has a payload of its own.
export type ActionCreator = (...args: any[]) => Action;
export type ActionTest = (action: Action | null | undefined) => boolean;

export type Table<Entry> = Readonly<Record<string, Entry>>;

export type Kind = 'document' | 'block' | 'inline' | 'text' | 'element' | 'node';

export type RuleOrRules = Rule | readonly RuleOrRules[];

/** Some of an element's children, in the order of the list. */
export interface ChildRule {
  match?: RuleOrRules;
  min?: number;
  max?: number;
}

/** What a valid node looks like. */
export interface Rule {
  /** A kind of node, or a predicate of it. */
  klass?: Kind | ((klass: string) => boolean);
  type?: string | readonly string[] | ((type: string | undefined) => boolean);
  first?: RuleOrRules;
  last?: RuleOrRules;
  nodes?: readonly ChildRule[];
  /** The children that `parent`, `previous` and `next` are about. */
  match?: RuleOrRules;
  parent?: RuleOrRules;
  previous?: RuleOrRules;
  next?: RuleOrRules;
  normalize?: (controller: EngineController, error: RuleError) => unknown;
}

export interface RuleError {
  code: string;
  rule: Rule;
  node: Node;
  child?: Node;
  parent?: Node;
  previous?: Node;
  next?: Node;
  index?: number;
}

/** How elements of a type behave, and what makes them valid. */
export interface SchemaEntry extends Rule {
  isVoid?: boolean | ((node: Node) => boolean);
  isEdgeSelectable?: boolean;
  isSideSelectable?: boolean;
}

export interface Schema {
  document?: Rule;
  blocks?: Table<SchemaEntry>;
  inlines?: Table<SchemaEntry>;
  /** Repairs an element that lacks children. */
  normalize?: (controller: EngineController, error: RuleError) => unknown;
}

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
  /** What documents are checked against and repaired by, as `createSchemaPlugin` makes it. */
  schema?: Plugin;
  /** Runs behind all other plug-ins. */
  fallback?: Plugin;
  /** Converters of marks for the serializers. */
  leaf?: unknown;
  /** Returns the plug-in's part of the controller's store. */
  initControllerStore?: (set: SetState, get: GetState) => object;
}
