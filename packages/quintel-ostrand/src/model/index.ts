export * from './changedChildren.ts';
export * from './commands/index.ts';
export * from './Document.ts';
export * from './EditorController.ts';
export * from './Element.ts';
export * from './errors.ts';
export {
  type Data,
  deepFreeze,
  ImmutableRecord,
  isPlainObject,
  type JsonOptions,
} from './ImmutableRecord.ts';
export * from './keyUtils.ts';
export * from './Leaf.ts';
export * from './Mark.ts';
export * from './nodeEdges.ts';
export * from './Operation.ts';
export * from './overlays.ts';
export * from './Path.ts';
export * from './Point.ts';
export * from './pointNavigation.ts';
export * from './Selection.ts';
export * from './selectionCorrection.ts';
export * from './selectionTests.ts';
export * from './subjects.ts';
export * from './Text.ts';
export * from './textUtils.ts';
export * from './userData.ts';
export * from './Value.ts';
