import { keepListsApart, visitParagraphs } from 'editor-content';
import {
  createBr,
  createParagraph,
  createSelectionMarker,
  createText,
  EmptySegmentFormat,
  getFirstSelectedTable,
  getObjectKeys,
  getSelectedParagraphs,
  getSelectedSegments,
  mutateBlock,
  normalizeParagraph,
  setParagraphNotImplicit,
  setSelection,
} from 'roosterjs-content-model-dom';
import type {
  CoreApiMap,
  DomToModelOptionForCreateModel,
  EditorCore,
  FormatContentModelContext,
  ReadonlyContentModelBlock,
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
  ReadonlyContentModelSegment,
  ShallowMutableContentModelDocument,
} from 'roosterjs-content-model-types';
import { editLists, findInsertRoot } from './innerLists.ts';
import { keepPreformattedText } from './keepPreformattedText.ts';
import { isLineEdge, keepSpaces } from './keepSpaces.ts';
import { keepPasteEdges } from './pasteEdges.ts';
import { emptySelectedCells, replacingCommands } from './replacedCells.ts';
import { isBlankLine, surveyBody } from './surveyBody.ts';

/** The core selects this where a key has removed what was selected, for the browser to type over. */
export const coreStandIn = '\u200b';

const isMarker = ({ segmentType }: ReadonlyContentModelSegment) =>
  segmentType === 'SelectionMarker';

/** Prepares the body for a command, and returns what to do behind that, if anything. */
type Preparation = (
  model: ReadonlyContentModelDocument,
  context: FormatContentModelContext,
) => (() => void) | undefined;

type EditParts = (
  body: ShallowMutableContentModelDocument,
  edit: (part: ShallowMutableContentModelDocument) => boolean,
  context: FormatContentModelContext,
) => boolean;

function replaceBlocks(
  group: ReadonlyContentModelBlockGroup,
  replace: (
    block: ReadonlyContentModelBlock,
    isInSelectedCell: boolean,
  ) => ReadonlyContentModelBlock | undefined,
  isInSelectedCell = false,
): void {
  for (const [index, block] of group.blocks.entries()) {
    const replacement = replace(block, isInSelectedCell);
    if (replacement) mutateBlock(group).blocks.splice(index, 1, replacement);
    else if (block.blockType === 'BlockGroup') replaceBlocks(block, replace, isInSelectedCell);
    else if (block.blockType === 'Table') {
      for (const cell of block.rows.flatMap(({ cells }) => cells)) {
        replaceBlocks(cell, replace, isInSelectedCell || cell.isSelected);
      }
    }
  }
}

/** The core takes a horizontal line for formatting, and would remove it. */
const keepRules: Preparation = (model) => {
  const rules = new Map<ReadonlyContentModelBlock, ReadonlyContentModelBlock>();
  replaceBlocks(model, (block, isInSelectedCell) => {
    if (block.blockType !== 'Divider' || !(block.isSelected || isInSelectedCell)) return undefined;
    const line = createParagraph();
    line.segments.push({ ...createBr(), isSelected: true });
    rules.set(line, block);
    return line;
  });
  if (rules.size === 0) return undefined;
  return () => replaceBlocks(model, (block) => rules.get(block));
};

const startsWithTab = (segment: ReadonlyContentModelSegment) =>
  segment.segmentType === 'Text' && /^\s{4}/.test(segment.text);

/**
 * The core turns the spaces at the start of a new item into an indentation of its whole list, which is
 * lost if the list was there before or is taken back. It leaves those behind another text alone. Each line
 * of a paragraph with line breaks becomes an item.
 */
const keepLeadingSpaces: Preparation = (model) => {
  for (const paragraph of getSelectedParagraphs(model, true, false)) {
    const isIndented = (segment: ReadonlyContentModelSegment, index: number) =>
      startsWithTab(segment) && isLineEdge(paragraph.segments[index - 1]);
    if (!paragraph.segments.some(isIndented)) continue;
    const segments = paragraph.segments.flatMap((segment, index) =>
      isIndented(segment, index) ? [createText('', segment.format), segment] : [segment],
    );
    mutateBlock(paragraph).segments = segments;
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

/** Behind formatted words, what is typed next is cleared as well. */
const clearNextLetter: Preparation = (model, context) => {
  const restoreRules = keepRules(model, context);
  return () => {
    restoreRules?.();
    const [caret, ...others] = getSelectedSegments(model, false);
    if (caret && isMarker(caret) && others.length === 0) context.newPendingFormat = caret.format;
  };
};

/**
 * The core leaves the line break of an empty line behind the spaces of Tab, but reads the line without it. If only
 * that were selected, Delete would take the first letter of the next line.
 */
const dropLastLineBreak: Preparation = (model) => () => {
  for (const line of getSelectedParagraphs(model)) normalizeParagraph(line);
};

const preparations = new Map<string | undefined, Preparation>([
  ['clearFormat', clearNextLetter],
  ['toggleBullet', keepLeadingSpaces],
  ['toggleNumbering', keepLeadingSpaces],
  ['applyListStyle', keepLeadingSpaces],
  ['insertTable', selectFirstLine],
  ['handleTabKey', dropLastLineBreak],
  ['paste', keepPasteEdges],
]);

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

/** Commands that remove what is selected, also without replacing it. */
const removingCommands = replacingCommands.union(new Set(['handleBackspaceKey', 'cut']));

/**
 * A selection that begins right before a table or horizontal line begins in no line of text. The core would
 * leave the caret there when that is removed, and what is typed next would lack the font or join the line below.
 */
function startLine(line: ReadonlyContentModelParagraph | undefined): void {
  if (line && isBlankLine(line)) setParagraphNotImplicit(line);
}

function hasSelectedRange(core: EditorCore): boolean {
  const selection = core.api.getDOMSelection(core);
  return selection?.type === 'range' && !selection.range.collapsed;
}

/** Commands for which a part of the body stands for all of it. */
const editParts = new Map<string | undefined, EditParts>([
  ['setIndentation', editLists],
  ['handleTabKey', editLists],
  ['paste', (body, edit, context) => edit(findInsertRoot(body, context))],
]);

/** What looks for a place in the text, or for its format, reads it with a function of its own. */
function keepReadListsApart(reading: DomToModelOptionForCreateModel | undefined) {
  const readChildren = reading?.processorOverride?.child;
  return readChildren
    ? {
        ...reading,
        processorOverride: { ...reading.processorOverride, child: keepListsApart(readChildren) },
      }
    : reading;
}

const withoutFormat = Object.fromEntries(
  getObjectKeys(EmptySegmentFormat).map((name) => [name, undefined]),
);

/** The core adds this format to that of the text before, which would keep a highlight that has been removed. */
function completeNextFormat(context: FormatContentModelContext): void {
  const { newPendingFormat } = context;
  if (typeof newPendingFormat !== 'object') return;
  context.newPendingFormat = { ...withoutFormat, ...newPendingFormat };
}

/**
 * The core moves a colour or font that all texts of a line share to the line, and leaves it there when one of
 * them loses it.
 */
function separateTextFormats(lines: readonly ReadonlyContentModelParagraph[]): void {
  for (const paragraph of lines) {
    const { segments, segmentFormat = {} } = paragraph;
    const texts = segments.filter(({ segmentType }) => segmentType === 'Text');
    for (const name of getObjectKeys(segmentFormat)) {
      if (texts.every(({ format }) => format[name] !== undefined)) continue;
      delete mutateBlock(paragraph).segmentFormat?.[name];
    }
  }
}

/** Makes the core's commands keep what they would remove with the formatting. */
export const losslessCommands: Partial<CoreApiMap> = {
  formatContentModel(core, format, options, reading) {
    const ownReading = keepReadListsApart(reading);
    // Only the toolbar reads without a command, and changes nothing.
    if (reading && !options) {
      core.originalApi.formatContentModel(core, format, options, ownReading);
      return;
    }
    const apiName = options?.apiName;
    const replacesCells =
      replacingCommands.has(apiName) && core.api.getDOMSelection(core)?.type === 'table';
    core.originalApi.formatContentModel(
      core,
      (model, context) => {
        if (replacesCells) emptySelectedCells(model);
        const survey = surveyBody(model);
        const restoreSpaces = keepSpaces(model, survey);
        const restoreLines = keepPreformattedText(model, survey);
        if (removingCommands.has(apiName) && hasSelectedRange(core))
          startLine(survey.remainingLine);
        const finish = preparations.get(apiName)?.(model, context);
        const edit = (part: ShallowMutableContentModelDocument) => format(part, context);
        const isChanged = editParts.get(apiName)?.(model, edit, context) ?? edit(model);
        finish?.();
        completeNextFormat(context);
        if (survey.hasSelectedCells && isChanged) leaveReplacedCells(model);
        // Delete has removed the table or horizontal line behind the caret.
        if (isChanged && apiName === 'handleDeleteKey') startLine(survey.selectedLines[0]);
        if (isChanged) separateTextFormats(survey.selectedLines);
        restoreSpaces();
        restoreLines();
        // Commands for whole lines find nothing to change where only a line break is selected, and those for
        // letters at a caret, but have split or joined texts in the core's model by then. A later edit would
        // lose what the model no longer finds on the page.
        const isForNextLetter = typeof context.newPendingFormat === 'object';
        if (!isChanged && (isForNextLetter || hasSelectedRange(core)))
          context.clearModelCache = true;
        return isChanged;
      },
      options,
      ownReading,
    );
  },
};
