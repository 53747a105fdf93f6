import { keepListsApart, visitParagraphs } from 'editor-content';
import {
  createBr,
  createParagraph,
  createSelectionMarker,
  createText,
  getFirstSelectedTable,
  getSelectedParagraphs,
  mutateBlock,
  setSelection,
} from 'roosterjs-content-model-dom';
import type {
  CoreApiMap,
  ReadonlyContentModelBlock,
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';
import { findInsertRoot, findListRoot } from './innerLists.ts';
import { keepPreformattedText } from './keepPreformattedText.ts';
import { keepSpaces } from './keepSpaces.ts';

/** The core selects this where a key has removed what was selected, for the browser to type over. */
export const coreStandIn = '\u200b';

const isMarker = ({ segmentType }: ReadonlyContentModelSegment) =>
  segmentType === 'SelectionMarker';

/** Prepares the body for a command, and returns what to do behind that, if anything. */
type Preparation = (model: ReadonlyContentModelDocument) => (() => void) | undefined;

function replaceBlocks(
  group: ReadonlyContentModelBlockGroup,
  replace: (block: ReadonlyContentModelBlock) => ReadonlyContentModelBlock | undefined,
): void {
  for (const [index, block] of group.blocks.entries()) {
    const replacement = replace(block);
    if (replacement) mutateBlock(group).blocks.splice(index, 1, replacement);
    else if (block.blockType === 'BlockGroup') replaceBlocks(block, replace);
    else if (block.blockType === 'Table') {
      for (const cell of block.rows.flatMap(({ cells }) => cells)) replaceBlocks(cell, replace);
    }
  }
}

/** The core takes a horizontal line for formatting, and would remove it. */
const keepRules: Preparation = (model) => {
  const rules = new Map<ReadonlyContentModelBlock, ReadonlyContentModelBlock>();
  replaceBlocks(model, (block) => {
    if (block.blockType !== 'Divider' || !block.isSelected) return undefined;
    const line = createParagraph();
    line.segments.push({ ...createBr(), isSelected: true });
    rules.set(line, block);
    return line;
  });
  if (rules.size === 0) return undefined;
  return () => replaceBlocks(model, (block) => rules.get(block));
};

const startsWithTab = ({ segments: [first] }: ReadonlyContentModelParagraph) =>
  first?.segmentType === 'Text' && /^\s{4}/.test(first.text);

/**
 * The core turns the spaces at the start of a new item into an indentation of its whole list, which is
 * lost if the list was there before or is taken back. It leaves those behind another text alone.
 */
const keepLeadingSpaces: Preparation = (model) => {
  for (const paragraph of getSelectedParagraphs(model, true, false)) {
    if (!startsWithTab(paragraph)) continue;
    mutateBlock(paragraph).segments.unshift(createText('', paragraph.segments[0]?.format));
  }
  return undefined;
};

/**
 * Puts the caret into the first line of a new table. The core leaves a horizontal line selected that was
 * moved there, and the next key would remove it.
 */
const selectFirstLine: Preparation = (model) => () => {
  const [table] = getFirstSelectedTable(model);
  const lines: ReadonlyContentModelParagraph[] = [];
  for (const cell of table?.rows.flatMap(({ cells }) => cells) ?? []) {
    visitParagraphs(cell, (line) => lines.push(line));
  }
  const [line] = lines;
  if (!line) return;
  const marker = createSelectionMarker(line.segments[0]?.format);
  mutateBlock(line).segments.unshift(marker);
  setSelection(model, marker);
};

const preparations = new Map<string | undefined, Preparation>([
  ['clearFormat', keepRules],
  ['toggleBullet', keepLeadingSpaces],
  ['toggleNumbering', keepLeadingSpaces],
  ['applyListStyle', keepLeadingSpaces],
  ['insertTable', selectFirstLine],
]);

function hasSelectedCells({ blocks }: ReadonlyContentModelBlockGroup): boolean {
  return blocks.some((block) => {
    if (block.blockType === 'BlockGroup') return hasSelectedCells(block);
    if (block.blockType !== 'Table') return false;
    const cells = block.rows.flatMap((row) => row.cells);
    return cells.some((cell) => cell.isSelected || hasSelectedCells(cell));
  });
}

/**
 * Where a command has replaced selected cells, the core leaves them selected beside the caret, and a later
 * edit elsewhere would go to them, or empty them. What it has selected for the next letter to replace stays
 * selected.
 */
function leaveReplacedCells(model: ReadonlyContentModelDocument): void {
  const selected: ReadonlyContentModelSegment[] = [];
  visitParagraphs(model, ({ segments }) => {
    selected.push(...segments.filter(({ isSelected }) => isSelected));
  });
  const [start, ...others] = selected.filter(
    (segment) => !(segment.segmentType === 'Text' && segment.text === coreStandIn),
  );
  const isCaret = start && isMarker(start) && others.length === 0;
  if (isCaret) setSelection(model, selected[0], selected.at(-1));
}

/** What a command edits in place of the whole body. */
const targets = new Map<string | undefined, typeof findListRoot | typeof findInsertRoot>([
  ['setIndentation', findListRoot],
  ['handleTabKey', findListRoot],
  ['paste', findInsertRoot],
]);

/** Makes the core's commands keep what they would remove with the formatting. */
export const losslessCommands: Partial<CoreApiMap> = {
  formatContentModel(core, format, options, reading) {
    const readChildren = reading?.processorOverride?.child;
    const prepare = preparations.get(options?.apiName);
    core.originalApi.formatContentModel(
      core,
      (model, context) => {
        const replacesCells = hasSelectedCells(model);
        const restoreSpaces = keepSpaces(model);
        const restoreLines = keepPreformattedText(model);
        const finish = prepare?.(model);
        const findTarget = targets.get(options?.apiName);
        const target = findTarget ? findTarget(model, context) : model;
        const blocks = target?.blocks;
        const isChanged = target !== undefined && format(target, context);
        // Another option for the last paste begins with the whole body as it was before.
        if (target && target.blocks !== blocks) model.blocks = target.blocks;
        finish?.();
        if (replacesCells && isChanged) leaveReplacedCells(model);
        restoreSpaces();
        restoreLines();
        return isChanged;
      },
      options,
      // What looks for a place in the text reads it with a function of its own.
      readChildren
        ? {
            ...reading,
            processorOverride: {
              ...reading.processorOverride,
              child: keepListsApart(readChildren),
            },
          }
        : reading,
    );
  },
};
