/*
 * Checks blocks of text for grammar and clarity issues. The schemas refuse a request whose blocks
 * break the limits or whose ranges do not fit their text, so findIssues can work without checking
 * them again. Results carry the block's id and hash back to the client.
 */
import { z } from 'zod';
import { type Handlers, handler } from '../handlers/Handler.ts';
import { findIssues } from './findIssues.ts';

const maxBlocks = 50;
const maxBlockCharacters = 5000;
/**
 * Applies to all blocks together: four blocks of the full 5000 characters use it up.
 */
const maxCharacters = 20_000;

/**
 * The end is exclusive. For a text of 10 characters, 0 to 10 covers it whole, while the block's
 * check refuses 4 to 4 as empty.
 */
const range = z.object({ start: z.int().min(0), end: z.int().min(0) });

const block = z
  .object({
    blockId: z.string().min(1),
    blockHash: z.string().min(1),
    text: z.string().min(1).max(maxBlockCharacters),
    range,
    protectedRanges: z.array(range.extend({ kind: z.enum(['TEXT', 'OBJECT']) })).optional(),
  })
  .refine(
    ({ text, range: checked, protectedRanges = [] }) =>
      [checked, ...protectedRanges].every(({ start, end }) => start < end && end <= text.length),
    'a range is empty or outside the text',
  );

const blocks = z
  .array(block)
  .min(1)
  .max(maxBlocks)
  .refine(
    (all) => new Set(all.map(({ blockId }) => blockId)).size === all.length,
    'two blocks have the same id',
  )
  .refine(
    (all) => all.reduce((sum, { text }) => sum + text.length, 0) <= maxCharacters,
    'too much text',
  );

/** Grammar and clarity issues in what a user writes. */
export const proofreadingHandlers: Handlers = {
  ProofreadingCheck: handler({ blocks }, (parameters) => ({
    results: parameters.blocks.map((each) => ({
      blockId: each.blockId,
      blockHash: each.blockHash,
      issues: findIssues(each),
      checkedRanges: [each.range],
    })),
  })),
};
