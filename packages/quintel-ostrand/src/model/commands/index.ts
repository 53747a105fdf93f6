import { userSelect } from '../selectionCorrection.ts';
import * as blocks from './blocks.ts';
import * as caret from './caret.ts';
import * as deleteKeys from './deleteKeys.ts';
import * as deletion from './deletion.ts';
import * as fragments from './fragments.ts';
import * as nodes from './nodes.ts';
import * as text from './text.ts';
import * as typing from './typing.ts';

export * from './blocks.ts';
export * from './caret.ts';
export * from './createDeleteBoundry.ts';
export * from './deleteExpandedAtRange.ts';
export * from './deleteKeys.ts';
export * from './deletion.ts';
export * from './fragmentPatterns.ts';
export * from './fragments.ts';
export * from './nodeMatch.ts';
export * from './nodes.ts';
export * from './text.ts';
export * from './typing.ts';

/** The commands that plug-ins and hosts run by name. */
export const Commands = {
  ...blocks,
  ...caret,
  ...deleteKeys,
  ...deletion,
  ...fragments,
  ...nodes,
  ...text,
  ...typing,
  userSelect,
};
