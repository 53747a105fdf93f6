/*
 * Keeps the undo and redo steps of a controller and applies them. An operation that is to be saved
 * is recorded before it is applied, completed from the document of that moment, and may join the
 * step before it. Undo and redo replay a step without saving it and move it to the other list only
 * after it went through. The history lives in the controller's state, while a WeakMap beside it
 * tracks the current flush cycle and the histories to return to when a value is reset.
 */
import { type Document, matchUserData, Operation, type Value } from '../model/index.ts';
import { History, type StoredOperation } from './History.ts';
import { hotkeys } from './hotkeys.ts';
import type { Action, EngineController, Plugin } from './Plugin.ts';
import { deserializeSelection, serializeSelection } from './storedSelection.ts';

export interface HistorySlice {
  history: History;
  update(history: History): void;
  clear(): void;
}

export interface HistoryConfigs {
  history?: { maxHistorySize?: number };
}

interface Recording {
  /** The operations of the flush cycle in which something was recorded last. */
  cycle: readonly Operation[] | null;
  /** How many selections were recorded in it before the first change; null after that. */
  leadingCount: number | null;
  /** What the history was when the value began to change, for a host that takes a batch back. */
  histories: WeakMap<Value, History>;
}

const recordings = new WeakMap<EngineController, Recording>();

function getRecording(controller: EngineController): Recording {
  let recording = recordings.get(controller);
  if (!recording) {
    recording = { cycle: null, leadingCount: 0, histories: new WeakMap() };
    recordings.set(controller, recording);
  }
  return recording;
}

declare module './StateMachine.ts' {
  interface ControllerState {
    history?: HistorySlice;
  }
}

export function getHistory(controller: EngineController): HistorySlice {
  const { history } = controller.getState();
  if (!history) throw new Error('Ostrand: the history needs its plug-in.');
  return history;
}

function storeOperation(document: Document, operation: Operation): StoredOperation {
  return storeSelections(document, Operation.complete(operation, document));
}

function storeSelections(document: Document, operation: Operation): StoredOperation {
  if (operation.type !== 'set_selection') return operation;
  const { selection, prevSelection } = operation;
  return {
    ...operation,
    selection: serializeSelection(document, selection),
    prevSelection: serializeSelection(document, prevSelection),
  };
}

export function deserializeOperation(document: Document, operation: StoredOperation): Operation {
  if (operation.type !== 'set_selection') return operation;
  const { selection, prevSelection } = operation;
  return {
    ...operation,
    selection: deserializeSelection(document, selection),
    prevSelection: deserializeSelection(document, prevSelection),
  };
}

/** Without its context, undoing a change of user data would change nothing. */
function withUserContext<Given extends Operation>({ opContext }: EngineController, given: Given) {
  return matchUserData(opContext).isMatch ? { ...given, context: opContext } : given;
}

function record(controller: EngineController, operation: Operation): void {
  const { history, update } = getHistory(controller);
  const recording = getRecording(controller);
  const { operations, operationWithValues, value } = controller;
  // The first operation of a cycle notes the history that belongs to the value before it; if other
  // records came earlier, the value before the first of them counts. This stands ahead of the
  // saving check because an undo isn't saved, yet its history must come back too if the host
  // refuses it.
  if (operations.length === 0) {
    recording.histories.set(operationWithValues[0]?.value ?? value, history);
  }
  if (!controller.opSaving) return;
  // Compared by identity: another array means a new cycle, and so does the null that applyBatch
  // and a reset leave behind.
  if (recording.cycle !== operations) recording.leadingCount = 0;
  recording.cycle = operations;
  const { leadingCount } = recording;
  const isSelection = operation.type === 'set_selection';
  // For two selections and two insertions in one cycle, the last two arguments are (false, 0),
  // (true, 0), (false, 2) and (true, 0). The flag is thus false just for the first selection and
  // the first change, and the number tells how many selections of the cycle led up to that change.
  const changed = history.mergeToLastUndoIfNeed(
    storeOperation(value.document, withUserContext(controller, operation)),
    leadingCount === null || (isSelection && leadingCount > 0),
    isSelection ? 0 : (leadingCount ?? 0),
  );
  recording.leadingCount = isSelection && leadingCount !== null ? leadingCount + 1 : null;
  if (changed !== history) update(changed);
}

/**
 * Applies a batch without recording it. If that fails, the text is what it was before, and `forget`
 * drops what can't be applied.
 */
function applyBatch(controller: EngineController, apply: () => void, forget: () => History): void {
  const { update } = getHistory(controller);
  // Makes the next recorded operation count as the start of a cycle, even if no flush comes
  // between.
  getRecording(controller).cycle = null;
  try {
    controller.atomically(() => {
      controller.withoutNormalizing(() => {
        controller.withoutSaving(apply, {
          __SECRET_INTERNALS_DO_NOT_USE_OR_YOU_WILL_BE_FIRED: true,
        });
      });
    });
  } catch (error) {
    update(forget());
    throw error;
  }
}

export function undo(controller: EngineController): EngineController {
  const { history, update } = getHistory(controller);
  const batch = history.undos.at(-1);
  if (!batch) return controller;
  const redone: StoredOperation[] = [];
  applyBatch(
    controller,
    () => {
      // Backwards, so that each inverse meets the document that its operation left. An insertion
      // followed by a split is undone as a merge, then a removal.
      for (const stored of batch.ops.toReversed()) {
        const { document } = controller.value;
        const inverse = Operation.invert(deserializeOperation(document, stored));
        // The inverse of the inverse brings back the very nodes that are about to go.
        const redo = Operation.invert(Operation.complete(inverse, document));
        redone.push(storeSelections(document, redo));
        controller.applyOperation(inverse);
      }
    },
    () => history.forgetUndos(),
  );
  // The redo operations were gathered last to first, so they are turned round. A failed batch
  // doesn't get here, as applyBatch throws the error on.
  update(history.moveLastUndoRecordToRedos({ type: batch.type, ops: redone.reverse() }));
  return controller;
}

export function redo(controller: EngineController): EngineController {
  const { history, update } = getHistory(controller);
  const batch = history.redos.at(-1);
  if (!batch) return controller;
  const ops: StoredOperation[] = [];
  applyBatch(
    controller,
    () => {
      for (const stored of batch.ops) {
        const { document } = controller.value;
        const operation = deserializeOperation(document, stored);
        // Completed anew against the present document, before the operation changes it, so that
        // the next undo works from fresh data.
        ops.push(storeOperation(document, operation));
        controller.applyOperation(operation);
      }
    },
    () => history.forgetRedos(),
  );
  update(history.moveLastRedoRecordToUndos({ type: batch.type, ops }));
  return controller;
}

const createAction = (type: string) => (): Action => ({ type, payload: {} });
const createTest = (type: string) => (action?: Action | null) => action?.type === type;

/** Undo and redo, in steps of one user action or one run of typing. */
export function createHistoryPlugin(configs?: HistoryConfigs): Plugin {
  const maxHistorySize = configs?.history?.maxHistorySize;
  return {
    key: 'history',
    models: [],
    commands: { undo, redo },
    actions: {
      undo: { action: createAction('history:undo') },
      redo: { action: createAction('history:redo') },
    },
    isActions: {
      undo: { isAction: createTest('history:undo') },
      redo: { isAction: createTest('history:redo') },
    },

    initControllerStore(set, get): { history: HistorySlice } {
      const create = () => History.create({ maxHistorySize });
      // The slice is spread first for a call made before the state holds it. Thanks to the
      // spreads, update and clear survive each replacement of the history.
      const update = (history: History) =>
        set({ history: { ...slice, ...get().history, history } });
      const slice: HistorySlice = { history: create(), update, clear: () => update(create()) };
      return { history: slice };
    },

    onBeforeApplyOperation(operation, controller, next) {
      record(controller, operation);
      return next();
    },

    onBeforeInsertSiblings([first, ...others], controller, next) {
      if (first) record(controller, first);
      // Without saving, no step was opened for these operations, and the last one belongs to some
      // earlier action.
      if (!controller.opSaving) return next();
      // Read again, because record may have replaced the history. The remaining operations go
      // straight into the step that took the first one, without being completed or merged one by
      // one.
      const batch = getHistory(controller).history.undos.at(-1);
      const isForUser = matchUserData(controller.opContext).isMatch;
      for (const operation of others) {
        batch?.ops.push(isForUser ? withUserContext(controller, operation) : operation);
      }
      return next();
    },

    onResetValue(value, controller, next) {
      const recording = getRecording(controller);
      const history = recording.histories.get(value);
      recording.cycle = null;
      // A value from which a cycle began gets the history of that time, as after a refused batch.
      // For an unknown value the old steps would refer to another document, so they are dropped.
      if (history) getHistory(controller).update(history);
      else getHistory(controller).clear();
      return next();
    },

    onAction(action, controller, next) {
      const name = (['undo', 'redo'] as const).find((each) =>
        controller.isActionFactory(`history:${each}`)?.(action),
      );
      return name ? controller.withoutPending(() => controller.command(name)) : next();
    },

    onKeyDown(event, controller, next) {
      const name = hotkeys.isRedo(event) ? 'redo' : hotkeys.isUndo(event) ? 'undo' : null;
      if (!name) return next();
      // Keeps the browser's own undo for editable content from running as well.
      event.preventDefault();
      return controller.withoutPending(() => controller.command(name));
    },
  };
}
