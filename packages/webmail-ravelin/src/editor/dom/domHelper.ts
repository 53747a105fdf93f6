export { moveChild } from '../../dom/domUtils.ts';
export * from './boundaries.ts';
export * from './compare.ts';
export * from './constants.ts';
export * from './edit.ts';
export * from './find.ts';
export * from './merge.ts';
export * from './nodeTests.ts';
export * from './position.ts';
