export * from './Controller.ts';

export * from './composingLeaf.ts';

export * from './debounce.ts';

export * from './debug.ts';
export * from './dirtyKeys.ts';
export * from './FlushTask.ts';
export * from './History.ts';
export * from './heldBatch.ts';
export * from './historyPlugin.ts';
export { createHotkeyTest, type HotkeyTest, hotkeys, type KeyPress } from './hotkeys.ts';
export * from './hots.ts';
export * from './injectionData.ts';
export * from './NodeStateMachine.ts';
export * from './nodeStateMachinePlugin.ts';
export * from './PerformanceMarks.ts';
export * from './Plugin.ts';
export * from './pending.ts';
export * from './platform.ts';
export * from './pluginFactories.ts';
export * from './records.ts';
export * from './rules.ts';
export * from './StateMachine.ts';
export * from './schemaPlugin.ts';
export * from './storedSelection.ts';
export * from './ViewTree.ts';
export * from './Visibility.ts';
export * from './viewInputs.ts';
