import { userSelect } from '../selectionCorrection.ts';
import * as caret from './caret.ts';
import * as deletion from './deletion.ts';
import * as fragments from './fragments.ts';
import * as nodes from './nodes.ts';
import * as text from './text.ts';

export * from './caret.ts';
export * from './deletion.ts';
export * from './fragments.ts';
export * from './nodes.ts';
export * from './text.ts';

const { createDeleteBoundry: _, deleteExpandedAtRange: __, ...deletions } = deletion;
const { insertFragment, insertText, splitBlock } = fragments;
const { insertFragmentAtRange, insertFragmentWithRealKeyAtRange } = fragments;
const {
  createIsNodeMatch: ___,
  isBlockMatch,
  isInlineMatch,
  toNodeMatch,
  unwrapTpl,
  ...onNodes
} = nodes;

/** The commands that plug-ins and hosts run by name. */
export const Commands = {
  ...caret,
  ...deletions,
  ...onNodes,
  ...text,
  insertFragment,
  insertFragmentAtRange,
  insertFragmentWithRealKeyAtRange,
  insertText,
  splitBlock,
  userSelect,
};
