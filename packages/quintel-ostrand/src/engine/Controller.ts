/*
 * Holds the current value of one editor and turns each edit into the next value and, later, into a
 * batch for the host. An operation passes applyOperation and its hooks to privateApplyOperation,
 * which sets the value, extends the lists of operations and records, marks nodes for repair and
 * schedules a flush. A command repairs the marked nodes before it returns. When the scheduled task
 * runs, the batch is either held or handed out by flush, which starts new lists. Flags and stacks,
 * restored after each scope, decide how operations made inside are treated.
 */
import isDeepEqual from 'fast-deep-equal';
import {
  type Decoration,
  type Document,
  EventSubject,
  type Injection,
  type Insertion,
  matchUserData,
  type Node,
  type NodePath,
  type Operation,
  Path,
  type SetValueOptions,
  Subject,
  type Subscription,
  Value,
  type ValueFields,
} from '../model/index.ts';
import { type Debounced, debounce } from './debounce.ts';
import { isDevelopment } from './debug.ts';
import { getDefaultPlugins, operationHooks } from './defaultPlugins.ts';
import { addDirtyKeys, getDirtyKeysFromElementDiff } from './dirtyKeys.ts';
import { FlushTask, type FlushType } from './FlushTask.ts';
import type { GroupManager } from './GroupManager.ts';
import type { CreateGroups } from './groups.ts';
import {
  type Hot,
  type HotsState,
  type InputData,
  noHots,
  type PendingType,
  type SelectionData,
} from './heldBatch.ts';
import type { createHots, Hots } from './hots.ts';
import { NodeStateMachine } from './NodeStateMachine.ts';
import { normalizeNodeByKey, normalizeSelection } from './normalize.ts';
import { PerformanceMarks, type PerfType } from './PerformanceMarks.ts';
import type {
  ActionCreator,
  ActionTest,
  ControllerData,
  ControllerSettings,
  EngineController,
  HookArgs,
  HookName,
  HookResult,
  Plugin,
  PluginCommand,
  PluginQuery,
  Table,
  WithoutSavingOptions,
} from './Plugin.ts';
import type { createPendingQueue, PendingQueue } from './pending.ts';
import { createRecord, createRecordsOfStep, type OperationWithValue } from './records.ts';
import { type ControllerState, type SetState, StateMachine } from './StateMachine.ts';
import type { UserDataManager } from './UserDataManager.ts';
import { type ViewOfNode, ViewTree } from './ViewTree.ts';
import { Visibility, type VisibilityOptions } from './Visibility.ts';
import type { VirtualizeManager } from './virtualize/VirtualizeManager.ts';

export interface Change {
  value: Value;
  /**
   * Empty when the batch only changed fields of the value, such as the decorations.
   */
  operations: readonly Operation[];
}

export interface ControllerOptions extends Partial<ControllerSettings>, VisibilityOptions {
  value?: Value;
  /** In the order of the hook chain. The library's own defaults follow them. */
  plugins?: readonly Plugin[];
  flushType?: FlushType;
  // Each of these brings code that most editors leave out of their bundle.
  /**
   * With `createHots`, typing and selecting are held: only the blocks in question render until the user
   * pauses.
   */
  enableHots?: typeof createHots | false | undefined;
  /** With `createPendingQueue`, they are held without rendering single blocks. */
  isPendingEnable?: typeof createPendingQueue | false | undefined;
  /**
   * With `createGroups`, users can fold blocks and the groups that plug-ins find, and have data of
   * their own for single blocks.
   */
  enableGroups?: CreateGroups | false | undefined;
  /** Gets each batch of changes; `abort` takes the batch back. */
  onChange?: (change: Change, abort: () => void) => void;
  onPending?: (value: Value) => void;
  /**
   * Called after each flush or decision to hold, also when the state is the same as before.
   */
  onBusyStateChange?: (isBusy: boolean) => void;
}

/**
 * The scopes below switch one flag each and put it back through #withFlag. Only destroyed changes
 * for good.
 */
const flagsAtRest = {
  destroyed: false,
  tracking: true,
  normalizing: true,
  saving: true,
  withCommand: false,
  nonEdit: false,
};
type Flags = typeof flagsAtRest;

const NORMALIZE_CONTEXT = 'ov/normalize';
const WITHOUT_SAVING_CONTEXT = 'ov/without-saving';
const SEPARATOR = ';';
/** How long typing pauses before held changes go to the host, in milliseconds. */
const HOLD_MS = 300;

const noSubscription: Subscription = { unsubscribe: () => undefined };

/**
 * Shared by all controllers of the page, so the warning comes once and not once per editor.
 */
let hasWarnedOfCommand = false;

/** What changes no structure, and so may stay out of the history. */
const unsavedTypes: readonly Operation['type'][] = [
  'set_node',
  'set_mark',
  'add_mark',
  'remove_mark',
  'set_selection',
];

/**
 * The engine of one editor. Commands make operations, each operation gives the next value at once,
 * and a flush hands the changes of a turn to the host as one batch.
 */
export class Controller implements EngineController {
  readOnly: boolean;
  canCopy: boolean;
  showCaret: ControllerSettings['showCaret'];
  uid?: string;
  getHotkeys: ControllerSettings['getHotkeys'];
  readonly configs: ControllerSettings['configs'];
  serializer?: NonNullable<ControllerSettings['serializer']>;
  biz?: string;
  insertMode: string | undefined;

  readonly enableHots: boolean;
  readonly isPendingEnable: boolean;
  onChange: ControllerOptions['onChange'];
  onPending: ControllerOptions['onPending'];
  onBusyStateChange: ControllerOptions['onBusyStateChange'];

  readonly subject: Subject<ControllerData>;
  readonly inputData$ = new EventSubject<InputData>();
  readonly selectionData$ = new EventSubject<SelectionData>();
  readonly nodeStateMachine = new NodeStateMachine();
  readonly viewTree = new ViewTree(this);
  readonly visibility: Visibility;
  readonly userData: UserDataManager | undefined;
  readonly groupManager: GroupManager | undefined;
  readonly virtualizeManager: VirtualizeManager | undefined;
  isVirtualizeActive: boolean;
  /**
   * destroy calls each of these and empties the list.
   */
  readonly unsubs: (() => void)[] = [];
  readonly debouncedFlush: Debounced = debounce(() => this.flush(), HOLD_MS);

  readonly #plugins: readonly Plugin[];
  /**
   * Filled on first use and never renewed, which works because #plugins does not change after the
   * constructor.
   */
  readonly #chains = new Map<HookName, readonly Plugin[]>();
  /**
   * These tables have no prototype. A name such as "toString" is therefore unknown unless a
   * plug-in registers it.
   */
  readonly #commands: Record<string, PluginCommand> = Object.create(null);
  readonly #actions: Record<string, ActionCreator> = Object.create(null);
  readonly #isActions: Record<string, ActionTest> = Object.create(null);
  readonly #store: StateMachine;

  /**
   * Null until the constructor calls setValue; the getter throws before that.
   */
  #value: Value | null = null;
  /** The values that the host knows from this controller. */
  readonly #reportedValues = new WeakSet<Value>();
  /**
   * A flush replaces this array instead of emptying it, because the host has been given the old
   * one.
   */
  #operations: Operation[] = [];
  /**
   * One entry for each step of the batch with the value before and after it, including field
   * changes, which make no operation. The first entry tells an abort where to go back to.
   */
  #records: OperationWithValue[] = [];
  /** What the last of them led to. */
  #recordedValue: Value | null = null;
  /**
   * Keys of nodes that an operation touched and that wait for normalizeDirtyKeys.
   */
  readonly #dirtyKeys = new Set<string>();
  readonly #nodeKeysToBeCleared = new Set<string>();
  readonly #intents: string[] = [];
  readonly #contexts: string[] = [];
  readonly #flags: Flags = { ...flagsAtRest };

  readonly #flushType: FlushType | undefined;
  /**
   * Set while a flush is scheduled, which lets all operations of a turn share one task.
   */
  #flushTask: FlushTask | null = null;
  readonly #hots: Hots | undefined;
  readonly #pendingQueue: PendingQueue | undefined;
  readonly #perf = new PerformanceMarks((event) => {
    if (!this.#flags.destroyed) this.run('onOstrandPerf', event);
  });

  constructor(options: ControllerOptions = {}) {
    const { value = Value.create(), plugins = [] } = options;
    this.readOnly = options.readOnly ?? false;
    this.canCopy = options.canCopy ?? true;
    this.showCaret = options.showCaret ?? {};
    if (options.uid !== undefined) this.uid = options.uid;
    if (options.serializer) this.serializer = options.serializer;
    if (options.biz !== undefined) this.biz = options.biz;
    this.getHotkeys = options.getHotkeys ?? (() => []);
    this.configs = options.configs ?? {};
    // Neither the hooks nor the value are ready at this point, so these makers may keep the
    // controller but not yet use either.
    if (options.enableHots) this.#hots = options.enableHots(this);
    if (options.isPendingEnable) this.#pendingQueue = options.isPendingEnable(this);
    this.enableHots = this.#hots !== undefined;
    this.isPendingEnable = this.#pendingQueue !== undefined;
    this.onChange = options.onChange;
    this.onPending = options.onPending;
    this.onBusyStateChange = options.onBusyStateChange;
    this.#flushType = options.flushType;
    this.visibility = new Visibility(this, options);
    this.isVirtualizeActive = Boolean(options.enableVirtualize);

    // Must come before the default plug-ins are made, since they are given the table of commands.
    for (const { key, commands, actions, isActions } of plugins) {
      this.registerCommands(key, commands);
      this.registerActions(key, actions);
      this.registerIsActions(key, isActions);
    }
    const groups = options.enableGroups ? options.enableGroups(this) : undefined;
    this.userData = groups?.userData;
    this.groupManager = groups?.groupManager;
    // The plug-ins of the host come first and so decide whether the defaults run. No hook can run
    // before this assignment, as #getChain filters this list.
    this.#plugins = [
      ...plugins,
      ...getDefaultPlugins(plugins, this.#commands),
      ...(groups ? [groups.plugin] : []),
    ];
    if (isDevelopment && !groups && this.hasHook('generateGroup')) {
      throw new Error('Ostrand.Plugin[generateGroup] needs an editor with `enableGroups`.');
    }
    this.#store = new StateMachine({
      storeInitializers: this.#plugins.flatMap(({ initControllerStore }) =>
        initControllerStore ? [initControllerStore] : [],
      ),
    });
    this.subject = new Subject<ControllerData>({ value$: value, visibles$: [], domVisibles$: [] });
    // #value is still null, so the given value counts as new and is checked for repairs. This
    // needs the plug-ins and the subject, which are both set up above.
    this.setValue(value);
    if (options.enableVirtualize) {
      this.virtualizeManager = options.enableVirtualize(this, options.virtualizeOptions);
    }
    // Comes last, so that the hook finds a complete controller.
    this.run('onConstruct');
  }

  static create(options?: ControllerOptions): Controller {
    return new Controller(options);
  }

  // State

  get value(): Value {
    if (!this.#value) throw new Error('Ostrand.Controller.value is read before it is set.');
    return this.#value;
  }

  get operations(): readonly Operation[] {
    return this.#operations;
  }

  get operationWithValues(): readonly OperationWithValue[] {
    return this.#records;
  }

  get opSaving(): boolean {
    return this.#flags.saving;
  }

  /** Whether the library itself is at work, repairing what the user's edit left. */
  get isNonEdit(): boolean {
    return this.#flags.nonEdit;
  }

  get isDestroyed(): boolean {
    return this.#flags.destroyed;
  }

  get opContext(): string {
    return joinContexts(this.#contexts);
  }

  /**
   * Arrow functions keep their controller, so both can be handed on as plain functions.
   */
  readonly getState = (): ControllerState => this.#store.getState();
  readonly setState: SetState = (state, replace) => this.#store.setState(state, replace);

  get store(): StateMachine {
    return this.#store;
  }

  subscribe<Part>(
    selector: (data: ControllerData) => Part,
    listener: (part: Part, previous: Part) => void,
  ): () => void {
    return this.subject.subscribe(selector, listener);
  }

  // Plug-ins

  registerCommands(key: string | undefined, commands: Plugin['commands'] = {}): void {
    register('command', this.#commands, key, commands);
  }

  registerActions(key: string | undefined, actions: Plugin['actions'] = {}): void {
    register('action', this.#actions, key, actions);
  }

  registerIsActions(key: string | undefined, isActions: Plugin['isActions'] = {}): void {
    register('isAction', this.#isActions, key, isActions);
  }

  /** Runs the hook of the first plug-in that has it; each decides whether the next one runs. */
  run<Name extends HookName>(name: Name, ...args: HookArgs<Name>): HookResult<Name> {
    const chain = this.#getChain(name);
    // Null is also what a chain gives when its last hook calls next, so callers need not tell the
    // two apart.
    if (chain.length === 0) return null as HookResult<Name>;
    // The flag marks the time inside handlers, where commands are allowed without the warning. A
    // nested run finds it set and leaves it alone.
    const result = this.#flags.withCommand
      ? runChain(this, chain, name, args, 0)
      : this.#withFlag('withCommand', true, () => runChain(this, chain, name, args, 0));
    return result as HookResult<Name>;
  }

  hasHook(name: HookName): boolean {
    return this.#getChain(name).length > 0;
  }

  /** How many plug-ins have the hook, the library's own among them. */
  countHooks(name: HookName): number {
    return this.#getChain(name).length;
  }

  isActionFactory(name: string): ActionTest | undefined {
    return this.#isActions[name];
  }

  dispatch(name: string, ...args: unknown[]): void {
    const create = this.#actions[name];
    // An unknown action does nothing and does not reach the hook.
    if (create) this.run('onAction', create(...args));
  }

  /** Runs a command, and then repairs what it changed. */
  command<Args extends unknown[]>(
    command: (controller: EngineController, ...args: Args) => unknown,
    ...args: Args
  ): this;
  command(name: string, ...args: unknown[]): this;
  command(command: PluginCommand | string, ...args: unknown[]): this {
    if (isDevelopment && !this.#flags.withCommand && !hasWarnedOfCommand) {
      hasWarnedOfCommand = true;
      console.warn('Should not use Ostrand.Controller.command out of handlers or normalizer.');
    }
    if (typeof command === 'function') command(this, ...args);
    else this.run('onCommand', { type: command, args });
    // Tracking is off, so operations made by repairs skip the onApplyOperation hooks. Inside
    // withoutNormalizing nothing is repaired yet, and the keys stay marked for a later command.
    this.withoutTracking(() => this.normalizeDirtyKeys());
    return this;
  }

  query<Args extends unknown[], Result>(
    query: (controller: EngineController, ...args: Args) => Result,
    ...args: Args
  ): Result;
  query(name: string, ...args: unknown[]): unknown;
  query(query: PluginQuery | string, ...args: unknown[]): unknown {
    if (typeof query === 'function') return query(this, ...args);
    return this.run('onQuery', { type: query, args });
  }

  // Changes

  setValue(value: Value, options: SetValueOptions = {}): this {
    const previous = this.#value;
    // By default, setting the same value object again skips the repairs.
    const { clearOperations = true, clearHots = true, normalize = value !== previous } = options;
    // Has to come before the repairs below, which read the current value.
    this.#value = value;
    if (value.document !== previous?.document) this.groupManager?.reset();
    this.subject.setData({ value$: value });
    if (clearOperations) this.#operations = [];
    if (clearHots) this.clearHots();
    // No step of the user's: an undo must not take it back.
    if (normalize) this.#withFlag('saving', false, () => this.#normalizeChange(previous));
    return this;
  }

  #normalizeChange(previous: Value | null): void {
    const { value } = this;
    // A host may build an equal document anew. The deep comparison spares it the repairs.
    if (this.hasHook('normalizeNode') && !isDeepEqual(value.document, previous?.document)) {
      // The first value is searched for a broken node before any key is marked. Later values go
      // straight to the nodes that differ.
      if (previous || this.#needsRepair(value.document)) {
        for (const key of getDirtyKeysFromElementDiff(value.document, previous?.document)) {
          this.#dirtyKeys.add(key);
        }
        this.withoutTracking(() => this.normalizeDirtyKeys());
      }
    }
    // Also true for the first value, where there is no previous selection to compare.
    if (!previous?.selection.isEqual(value.selection)) this.normalizeSelection();
  }

  /** Most documents need no repair, and then none of their nodes has to be looked up by its key. */
  #needsRepair(document: Document): boolean {
    // A hook that returns something truthy has found a repair to make; here it is only asked and
    // the repair is not run.
    const isInvalid = (node: Node): boolean => Boolean(this.run('normalizeNode', node));
    return document.findDescendant(isInvalid) !== undefined || isInvalid(document);
  }

  /**
   * Leaves a record but no operation. The host still gets a batch for it, and an abort takes the
   * field back together with the text.
   */
  setValueField<Name extends keyof ValueFields>(key: Name, field: ValueFields[Name]): this {
    const { value } = this;
    const options = { normalize: false, clearOperations: false, clearHots: false };
    this.setValue(value.set(key, field), options);
    this.#records.push({ type: 'setValueField', key, value, newValue: this.value });
    this.#recordedValue = this.value;
    this.scheduleFlush();
    return this;
  }

  /** Goes back to an earlier value, or on to a foreign one. What was not flushed yet is forgotten. */
  resetValue(value: Value, options?: SetValueOptions): this {
    // With the records gone, a later abort cannot return to a value from before the reset.
    this.#records = [];
    this.setValue(value, options);
    this.run('onResetValue', value);
    return this;
  }

  /**
   * Takes over a value that the host has changed to. One that it got from this controller is no
   * news: typing may have gone on since.
   */
  followValue(value: Value): this {
    if (value === this.#value || this.#reportedValues.has(value)) return this;
    // A host that has sent the text and empties the editor doesn't end the writing.
    const { isFocused } = this.value;
    return this.resetValue(
      value.isFocused === isFocused ? value : value.set('isFocused', isFocused),
    );
  }

  clearInsertMode(): void {
    this.insertMode = undefined;
  }

  setComposing(composing: string): this {
    return this.setValueField('composing', composing);
  }

  setDecorations(decorations: readonly Decoration[]): this {
    return this.setValueField('decorations', decorations);
  }

  setInjections(injections: readonly Injection[]): this {
    return this.setValueField('injections', injections);
  }

  setIsFocused(isFocused: boolean): this {
    return this.setValueField('isFocused', isFocused);
  }

  /**
   * An operation from outside goes through the onApplyOperation hooks. Tracking is off while they
   * run, so what they apply themselves goes straight to privateApplyOperation and does not enter
   * the hooks again.
   */
  applyOperation(operation: Operation): this {
    if (!this.#flags.tracking) return this.privateApplyOperation(operation);
    this.withoutTracking(() => this.run('onApplyOperation', operation));
    return this;
  }

  /**
   * Applies one operation without asking the onApplyOperation hooks. The steps build on each
   * other: the value is set first, then the record and the marks for repair, and subscribers hear
   * of it when all of these agree.
   */
  privateApplyOperation(operation: Operation): this {
    const before = this.value;
    const stamped = this.#stamp(operation);
    // A hook that answers null or undefined leaves the operation as it is.
    const mapped = this.run('mapOperation', stamped) ?? stamped;
    // An operation that fits no place throws here, before the history has heard of it.
    const after = before.applyOperation(mapped);
    this.run('onBeforeApplyOperation', operation);
    const { value } = this;
    // The hook above may have changed the value itself. Then the result worked out before it is
    // out of date, and the operation is applied again to what the hook left.
    const newValue = value === before ? after : value.applyOperation(mapped);
    this.#value = newValue;
    // Taken before the push, so the new record is made from the steps that precede it.
    const batch = { records: this.#records, recordedValue: this.#recordedValue };
    const record = createRecord(mapped, { value, newValue }, batch);
    this.#records.push(record);
    this.#recordedValue = newValue;
    this.groupManager?.regenerateGroup(record);
    this.#operations.push(mapped);
    if (this.hasHook('normalizeNode')) {
      const documents = { before: value.document, after: newValue.document };
      addDirtyKeys(mapped, documents, this.#dirtyKeys);
      // Reads the current value, which must already hold both halves of a split node.
      this.transformDirtyKey(mapped);
    }
    this.scheduleFlush();
    this.subject.setData({ value$: newValue });
    this.userData?.flush([mapped]);
    return this;
  }

  /**
   * Inserts the nodes side by side, the first one at the path. Each index allows for those before
   * it: three nodes at [1] get the paths [1], [2] and [3].
   */
  insertSiblings(path: NodePath, nodes: readonly Node[]): this {
    const parentPath = Path.parent(path);
    const index = path.at(-1) ?? 0;
    const operations = nodes.map((node, offset) => ({
      type: 'insert_node' as const,
      path: [...parentPath, index + offset],
      node,
    }));
    // A single node gains nothing from the shortcut. The other route passes the hooks once for
    // each node.
    if (nodes.length > 1 && this.#canInsertAtOnce(path)) {
      this.#insertAtOnce(path, nodes, operations);
    } else {
      for (const operation of operations) this.applyOperation(operation);
    }
    return this;
  }

  /** Whether nobody can tell one step from many. */
  #canInsertAtOnce(path: NodePath): boolean {
    const parent = this.value.document.getParentByPath(path);
    const { onApplyOperation, mapOperation } = operationHooks;
    // The index must be a place in the parent, the library's own hooks must be the first to
    // answer, each plug-in that watches operations must also have the hook for siblings, and no
    // group finder or follower of the value may be there. Without tracking, the onApplyOperation
    // hooks would not be asked, so they do not count.
    return (
      parent !== undefined &&
      (path.at(-1) ?? 0) <= parent.children.length &&
      (!this.#flags.tracking ||
        this.#getChain('onApplyOperation')[0]?.onApplyOperation === onApplyOperation) &&
      this.#getChain('mapOperation')[0]?.mapOperation === mapOperation &&
      this.#getChain('onBeforeApplyOperation').every((plugin) => plugin.onBeforeInsertSiblings) &&
      !this.hasHook('generateGroup') &&
      !this.subject.isFollowed('value$')
    );
  }

  /**
   * Does the work of privateApplyOperation once for all nodes: the document changes in one step
   * and subscribers get one value, while operations and records remain one per node. A step added
   * to one of the two methods usually concerns the other as well.
   */
  #insertAtOnce(path: NodePath, nodes: readonly Node[], given: readonly Insertion[]): void {
    const operations = given.map((operation) => this.#stamp(operation));
    // Runs before the value is read, so a change made by the hook is kept.
    this.run('onBeforeInsertSiblings', given);
    const { value } = this;
    const newValue = value.withDocument(value.document.insertNodes(path, nodes));
    this.#value = newValue;
    // The records get values in between, so that a reader of them sees the nodes arrive one after
    // the other.
    for (const record of createRecordsOfStep(operations, { value, newValue })) {
      this.#records.push(record);
    }
    this.#recordedValue = newValue;
    for (const operation of operations) this.#operations.push(operation);
    if (this.hasHook('normalizeNode')) {
      const documents = { before: value.document, after: newValue.document };
      for (const operation of operations) addDirtyKeys(operation, documents, this.#dirtyKeys);
    }
    this.scheduleFlush();
    this.subject.setData({ value$: newValue });
  }

  addNodeKeysToBeCleared(key: string): void {
    this.#nodeKeysToBeCleared.add(key);
  }

  // Scopes: each undoes its effect when the function ends, also by an exception

  withCommand(fn: (controller: this) => void): this {
    this.#withFlag('withCommand', true, () => fn(this));
    return this;
  }

  withoutTracking(fn: () => void): this {
    this.#withFlag('tracking', false, fn);
    return this;
  }

  /**
   * Keys marked inside are not repaired when the scope ends. They wait for the next call of
   * normalizeDirtyKeys, such as the one at the end of a command.
   */
  withoutNormalizing(fn: (controller: this) => void): this {
    this.#withFlag('normalizing', false, () => fn(this));
    return this;
  }

  withoutSaving(fn: (controller: this) => void, options: WithoutSavingOptions = {}): this {
    // Operations up to this count were there before the function, so the check below looks only at
    // those that it added.
    const { length } = this.#operations;
    this.#withFlag('saving', false, () =>
      this.withOpContext(WITHOUT_SAVING_CONTEXT, () => fn(this)),
    );
    if (options.__SECRET_INTERNALS_DO_NOT_USE_OR_YOU_WILL_BE_FIRED) return this;
    // The function has run to its end by now, so a forbidden operation is already applied when
    // this throws.
    if (this.#operations.slice(length).some(({ type }) => !unsavedTypes.includes(type))) {
      throw new Error(
        `Ostrand.Controller.withoutSaving only support Operation[type=${unsavedTypes.join('|')}].`,
      );
    }
    return this;
  }

  /**
   * Keeps the changes of the function from being held: where batches can wait, a scheduled one
   * goes out at once. Without held batches the scheduled task is left to run as usual.
   */
  withoutPending(fn: (controller: this) => void): this {
    fn(this);
    if (this.#flushTask && (this.enableHots || this.isPendingEnable)) this.flush();
    return this;
  }

  withNonEdit(fn: () => void): this {
    this.#withFlag('nonEdit', true, fn);
    return this;
  }

  withOpIntent(intent: string, fn: () => void): this {
    withPushed(this.#intents, intent, fn);
    return this;
  }

  withOpContext(context: string, fn: () => void): this {
    withPushed(this.#contexts, context, fn);
    return this;
  }

  /**
   * Lets the function succeed as a whole or leave the value as it was. After an exception the old
   * value returns without repairs, what was added to the lists is cut off, and the error goes on
   * to the caller.
   */
  atomically(fn: () => void): this {
    const value = this.#value;
    const counts = [this.#operations.length, this.#records.length] as const;
    try {
      fn();
    } catch (error) {
      if (value) {
        this.setValue(value, { clearOperations: false, clearHots: false, normalize: false });
        // A flush inside the function may have started a shorter list. With 5 operations before
        // and 2 now, the smaller number avoids stretching the list with empty places.
        this.#operations.length = Math.min(counts[0], this.#operations.length);
        this.#records.length = Math.min(counts[1], this.#records.length);
      }
      throw error;
    }
    return this;
  }

  // Repairs

  normalizeDirtyKeys(): void {
    const dirty = this.#dirtyKeys;
    // Repairs run with this flag off, so a command that a repair calls returns here instead of
    // starting a second walk.
    if (!this.#flags.normalizing || dirty.size === 0) return;
    if (!this.hasHook('normalizeNode')) {
      dirty.clear();
      return;
    }
    this.withNonEdit(() => {
      this.withOpContext(NORMALIZE_CONTEXT, () => {
        this.withoutNormalizing(() => {
          // A set hands out what joins it during the walk, too.
          for (const key of dirty) {
            // Deleted before the repair, not after it: a repair that touches the same node marks
            // it again, and the walk then comes back to it.
            dirty.delete(key);
            this.normalizeNodeByKey(key);
          }
        });
      });
    });
  }

  normalizeNodeByKey(key: string): void {
    normalizeNodeByKey(this, key);
  }

  normalizeSelection(): void {
    normalizeSelection(this);
  }

  /** Both halves of a node that waits for its repair need one. */
  transformDirtyKey(operation: Operation): void {
    if (operation.type !== 'split_node') return;
    const { document } = this.value;
    const node = operation.node ?? document.getNodeByPath(operation.path);
    // A split puts the second half right after the first, so splitting [0, 1] leaves it at [0, 2].
    const next = document.getNodeByPath(Path.increment(operation.path));
    if (node && next && this.#dirtyKeys.has(node.key)) this.#dirtyKeys.add(next.key);
  }

  // Flushes

  scheduleFlush(): void {
    // Further changes find the task in place and join its batch. The next one can be scheduled
    // once #decideFlush or flush has set it back to null.
    this.#flushTask ??= FlushTask.create(
      () => this.#decideFlush(),
      this.#flushType && { flushType: this.#flushType },
    ).start();
  }

  /** Ends the batch and hands it to the host. */
  flush(): this {
    if (this.#flags.destroyed) return this;
    // These three steps may still change the value or add operations, so they come before the
    // batch is put together.
    this.userData?.refreshData();
    this.run('onChange');
    this.normalizeSelection();
    const change: Change = { value: this.value, operations: this.#operations };
    this.#operations = [];
    this.#pendingQueue?.clear();
    this.#perf.clearAll();
    // Read before endBatch, because an abort needs the state as it was during the batch.
    const { hots, pendingType, prevHots, prevPendingType } = this.hots;
    this.#hots?.endBatch();
    // Covers a flush called by hand as well as a task that the hooks above have just scheduled;
    // either would lead to a second, empty batch.
    this.#flushTask?.cancel();
    this.#flushTask = null;
    // Must be read before the records are replaced, as it is the value that an abort returns to.
    const previousValue = this.#records[0]?.value;
    this.#records = [];
    this.#clearNodeStores();
    // Lets followValue recognise this value when the host passes it back.
    this.#reportedValues.add(change.value);

    const abort = () => {
      if (!previousValue) return;
      // The earlier value had its repairs when it was current, so they are skipped. A batch
      // without records has nothing to go back to and returns above.
      this.resetValue(previousValue, { normalize: false });
      this.setHots(prevHots, prevPendingType);
      this.setHots(hots, pendingType);
    };
    void this.virtualizeManager?.onValueChangeWorkflow();
    // The lists are new and no task is set by now, so edits that the host makes in this call start
    // a batch of their own.
    this.onChange?.(change, abort);
    this.groupManager?.notifyNewGroups();
    this.#reportBusyState();
    return this;
  }

  /**
   * Does not flush: a caller that wants to keep pending changes calls flush first. A task that is
   * still scheduled may run later, but finds the flag and does nothing.
   */
  destroy(): void {
    if (this.#flags.destroyed) return;
    this.#flags.destroyed = true;
    this.debouncedFlush.cancel();
    this.visibility.dispose();
    this.virtualizeManager?.suspend();
    this.groupManager?.cleanup();
    for (const unsubscribe of this.unsubs.splice(0)) unsubscribe();
    // Hooks still run after the flag is set, so plug-ins can clean up with a controller that
    // answers.
    this.run('onCleanup');
  }

  // Held batches

  get hots(): HotsState {
    return this.#hots?.state ?? noHots;
  }

  get pendingType(): PendingType | null {
    return this.hots.pendingType;
  }

  /**
   * True while hots are held for typing or selecting, or while the queue has records that no flush
   * has taken.
   */
  get isPending(): boolean {
    return this.pendingType !== null || Boolean(this.#pendingQueue?.size);
  }

  setHots(hots: readonly Hot[], pendingType: PendingType | null, forceRecalculate?: boolean): this {
    this.#hots?.setHots(hots, pendingType, forceRecalculate);
    return this;
  }

  clearHots(): this {
    return this.setHots([], null);
  }

  hasHots(): boolean {
    return this.hots.hots.length > 0;
  }

  getHots(): readonly Hot[] {
    return this.hots.hots;
  }

  subscribeHots(listener: (hots: readonly Hot[]) => void): Subscription {
    // Without held batches there is nothing to hear, but callers still get something that they can
    // unsubscribe.
    return this.#hots?.subscribe(listener) ?? noSubscription;
  }

  subscribeHot(node: Node, listener: (data: null) => void): Subscription {
    return this.#hots?.subscribeNode(node, listener) ?? noSubscription;
  }

  unsubscribeHot(_node: Node, subscription: Subscription): void {
    subscription.unsubscribe();
  }

  shouldPrevHotUpdate(previous: Node, next: Node): boolean {
    return this.#hots?.shouldPrevHotUpdate(previous, next) ?? false;
  }

  // Views

  get view(): Document {
    return this.viewTree.view;
  }

  getView(node: Node, document: Document, recalculates: boolean): ViewOfNode {
    return this.viewTree.getView(node, document, recalculates);
  }

  get visibles(): readonly string[] {
    return this.visibility.visibles;
  }

  // Measurements

  perfStart(entry: { type: PerfType; subtype?: string }): void {
    this.#perf.start(entry);
  }

  perfEnd(type: PerfType, dropped?: boolean): void {
    this.#perf.end(type, dropped);
  }

  perfDrop(type: PerfType, immediately?: boolean): void {
    this.#perf.drop(type, immediately);
  }

  #getChain(name: HookName): readonly Plugin[] {
    let chain = this.#chains.get(name);
    if (!chain) {
      chain = this.#plugins.filter((plugin) => plugin[name]);
      this.#chains.set(name, chain);
    }
    return chain;
  }

  #withFlag<Result>(name: keyof Flags, flag: boolean, fn: () => Result): Result {
    // Puts back what was there before and not the value at rest, so an inner scope that ends does
    // not end the outer one. The scope covers synchronous code only: what follows an await in the
    // function runs with the flag restored.
    const before = this.#flags[name];
    this.#flags[name] = flag;
    try {
      return fn();
    } finally {
      this.#flags[name] = before;
    }
  }

  /** An operation that brings a context of its own, such as one from the history, keeps it. */
  #stamp(operation: Operation): Operation {
    // Outside all scopes the operation is passed on as the same object.
    if (this.#intents.length === 0 && this.#contexts.length === 0) return operation;
    const { context } = operation;
    const contexts = context ? [...this.#contexts, context] : this.#contexts;
    // Copies the operation instead of changing the caller's object. Nested intents are joined from
    // the outside in, so "paste" around "list" gives "paste;list" and takes the place of an intent
    // that the operation had.
    return {
      ...operation,
      ...(this.#intents.length > 0 && { intent: this.#intents.join(SEPARATOR) }),
      ...(contexts.length > 0 && { context: joinContexts(contexts) }),
    };
  }

  #decideFlush(): void {
    this.#flushTask?.cancel();
    // Cleared before the decision, so that changes made while it is carried out can schedule the
    // next task.
    this.#flushTask = null;
    if (this.#flags.destroyed) return;
    if (this.#hots) this.#hots.holdOrFlush();
    else if (this.#pendingQueue) {
      // The records stay until the flush, so those that the queue already has are skipped: with 3
      // queued and 5 recorded, the last 2 are added. This is why flush clears both together.
      this.#pendingQueue.queue(this.#records.slice(this.#pendingQueue.size));
    } else this.flush();
    this.#reportBusyState();
  }

  #reportBusyState(): void {
    if (this.#flags.destroyed) return;
    // The answer comes from the plug-ins through the onQuery hook; none or null counts as not
    // busy.
    this.onBusyStateChange?.(Boolean(this.query('isEditorBusy')));
  }

  /** A node that was moved, or brought back by an undo, keeps its state. */
  #clearNodeStores(): void {
    const { document } = this.value;
    // Checked at the flush and not at the removal, because a node may leave and return within one
    // batch.
    const gone = [...this.#nodeKeysToBeCleared].filter((key) => !document.hasNode(key));
    this.nodeStateMachine.clear(gone);
    this.#nodeKeysToBeCleared.clear();
  }
}

/** A long paste runs several hooks for each paragraph: they share the array of arguments. */
function runChain(
  controller: Controller,
  chain: readonly Plugin[],
  name: HookName,
  args: readonly unknown[],
  index: number,
): unknown {
  const hook = chain[index]?.[name] as ((...args: unknown[]) => unknown) | undefined;
  if (!hook) return null;
  // A hook that does not call this ends the chain, and its result counts. One that returns the
  // result of next passes on the later answer.
  const next = () => runChain(controller, chain, name, args, index + 1);
  // Both forms make the same call; the first avoids spreading the array in the common case.
  return args.length === 1 ? hook(args[0], controller, next) : hook(...args, controller, next);
}

function withPushed(stack: string[], text: string, fn: () => void): void {
  stack.push(text);
  try {
    fn();
  } finally {
    // Also runs after an exception, or the text would be stamped on all later operations.
    stack.pop();
  }
}

/** Readers of user data read up to the end of the text, so theirs comes last. */
function joinContexts(contexts: readonly string[]): string {
  if (contexts.length < 2) return contexts[0] ?? '';
  // Within each of the two groups the contexts keep their order, from the outermost to the
  // innermost.
  const isForUser = (context: string) => matchUserData(context).isMatch;
  return [...contexts.filter((each) => !isForUser(each)), ...contexts.filter(isForUser)].join(
    SEPARATOR,
  );
}

function register<Fn extends PluginCommand | ActionCreator | ActionTest>(
  kind: 'command' | 'action' | 'isAction',
  table: Record<string, Fn>,
  key: string | undefined,
  entries: Table<Fn | object>,
): void {
  for (const [name, entry] of Object.entries(entries)) {
    if (typeof entry === 'object') {
      if (key === undefined) {
        throw new Error(`Ostrand.Controller: "${name}" in ${kind}s needs a plug-in with a key.`);
      }
      // An entry that is an object belongs to its plug-in: "own" of the plug-in "first" is stored
      // as "first:own", with the function found under the name of the kind.
      table[`${key}:${name}`] = Reflect.get(entry, kind);
    } else if (name in table) {
      // The first plug-in to register a name keeps it, in line with the order of the hook chain.
      console.warn(`Ostrand.Controller: duplicated "${name}" of "${key}" in ${kind}s.`);
    } else {
      table[name] = entry as Fn;
    }
  }
}
