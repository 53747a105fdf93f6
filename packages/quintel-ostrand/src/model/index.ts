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
export * from './Path.ts';
export * from './Text.ts';
