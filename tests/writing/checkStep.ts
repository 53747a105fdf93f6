import { readCopied } from './otherPrograms.ts';
import type { Writing } from './readWriting.ts';
import { linkUrl, type Step, toOffset } from './steps.ts';

/** What a session knows about the text so far. */
export interface History {
  /** All texts since the body was opened, which undo and redo may return to. */
  texts: Set<string>;
  /** Some text was typed over cells, of which it isn't known what stays. */
  isIncomplete?: boolean;
  /** The last change of the text was an undo or redo. After another edit, there is nothing to redo. */
  mayRedo?: boolean;
  clipboard?: string;
  /** Pasted into a table, they replace its cells, as in a spreadsheet. */
  hasCopiedCells?: boolean;
}

const redoing = ['Redo', 'Control+y'];
const returning = ['Undo', 'Control+z', 'undoAndRedo', ...redoing];

function nameCommand(step: Step): string {
  if (step.kind === 'press') return step.keys;
  return step.kind === 'choose' || step.kind === 'tripleClick' ? step.button : step.kind;
}

const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The letters in their order. Edits of lines may change the spaces and line breaks beside them. */
const lettersOf = (text: string) => text.replaceAll(/\s/gu, '');
const countSpaces = (text: string) => [...text].filter((sign) => sign === ' ').length;

const isCaret = ({ selected, hasSelectedCells }: Writing) =>
  !hasSelectedCells && selected.every(([start, end]) => start === end);

function withoutSelected({ text, selected }: Writing): { text: string; caret: number } {
  let rest = text;
  for (const [start, end] of selected.toReversed()) rest = rest.slice(0, start) + rest.slice(end);
  return { text: rest, caret: selected[0]?.[0] ?? 0 };
}

/** What Backspace removes: at the start of a line below a horizontal line, that. */
const lastSign = /(?:\n?―\n?|.)$/su;

/**
 * In a list or an indented line, Backspace first takes the marker or the indentation away, and Enter
 * leaves an empty quote: behind that, Backspace removes the last sign of the quote.
 */
function isJoined(before: Writing, { text, selected }: Writing): boolean {
  const caret = selected[0]?.[0] ?? 0;
  const joined = text.slice(0, Math.max(0, caret - 1)) + text.slice(caret);
  const listLines = (lines: string) => lines.split('\n').filter(Boolean).join('\n');
  const expected = listLines(before.text);
  if ([text, joined].some((possible) => listLines(possible) === expected)) return true;
  const place = before.selected[0]?.[0] ?? 0;
  const start = before.text.slice(0, place);
  const isBehindRule = /―\n$/.test(start) && partAt(before, place).includes('quote');
  const rest = start.replace(lastSign, '') + before.text.slice(place);
  return isBehindRule && listLines(rest) === listLines(text);
}

const readSelected = ({ text, selected }: Writing) =>
  selected.map(([start, end]) => text.slice(start, end)).join('\n');

function comparePlaced(
  { text, selected }: Writing,
  start: string,
  end: string,
  what: string,
): string | undefined {
  if (lettersOf(text) !== lettersOf(start + end)) return `${what}: the text is another`;
  if (countSpaces(text) !== countSpaces(start + end)) return `${what}: spaces are lost`;
  const caret = selected.at(-1)?.[1] ?? 0;
  if (lettersOf(text.slice(0, caret)) !== lettersOf(start))
    return `${what}: the caret is elsewhere`;
  return undefined;
}

/** What is typed doesn't replace a clicked picture, but goes in front of it. One selected as text is replaced. */
const withPicture = (before: Writing): { text: string; caret: number } =>
  readSelected(before) === '▣'
    ? { text: before.text, caret: before.selected[0]?.[0] ?? 0 }
    : withoutSelected(before);

function checkInserted(before: Writing, after: Writing, inserted: string): string | undefined {
  const mayHaveCells = inserted.trim().includes('\n');
  if (isAmongCells(before)) {
    return (
      checkCellsReplaced(before, after, inserted) ??
      (mayHaveCells ? undefined : checkPlaceInCells(before, after, inserted))
    );
  }
  const compare = ({ text, caret }: { text: string; caret: number }) =>
    comparePlaced(after, text.slice(0, caret) + inserted, text.slice(caret), 'insert');
  const problem = compare(withoutSelected(before));
  // After pasted cells, the caret is in the first of them.
  if (problem && hasCells(before) && mayHaveCells) {
    return checkCellsReplaced(before, after, inserted);
  }
  return problem && compare(withPicture(before));
}

function checkPasted(before: Writing, after: Writing, { clipboard, hasCopiedCells }: History) {
  const pasted = clipboard ?? '';
  if (hasCopiedCells && partAt(before, before.selected[0]?.[0] ?? 0).includes('cell')) {
    return checkCellsPasted(before, after, pasted);
  }
  const problem = checkInserted(before, after, pasted);
  // Beside tables and rules, words get a line of their own.
  const isInLine = !hasCells(before) && !/[―\n]/.test(pasted) && !before.text.includes('―');
  const isBroken = isInLine && countLines(after) > countLines(withoutSelected(before));
  return problem ?? (isBroken ? 'paste: a line is broken' : undefined);
}

function checkTyped(before: Writing, after: Writing, typed: string): string | undefined {
  const inserted = checkInserted(before, after, typed);
  if (inserted || !isCaret(before)) return inserted;
  const { text, caret } = withoutSelected(before);
  const [start, end] = [text.slice(0, caret), text.slice(caret)];
  // A rule is a line of its own.
  const trim = (lines: string) =>
    lines
      .replaceAll(/ *\n */g, '\n')
      .replaceAll(/ *\n?―\n? */g, '\n')
      .trim();
  // In front of a table or in an empty box, the text gets a line of its own.
  const possible = [start + typed + end, `${start}${typed}\n${end}`, `${start}\n${typed}${end}`];
  return possible.some((expected) => trim(after.text) === trim(expected))
    ? undefined
    : 'type: spaces or line breaks changed';
}

/** Whether each letter of `part` is in `whole` at least as often. */
function isMadeOf(part: string, whole: string): boolean {
  const rest = Map.groupBy(whole, (letter) => letter);
  return [...part].every((letter) => rest.get(letter)?.pop());
}

function isSubsequence(part: string, whole: string): boolean {
  const letters = [...part];
  let found = 0;
  for (const letter of whole) if (letters[found] === letter) found++;
  return found === letters.length;
}

const hasCells = ({ parts }: Writing) => parts.some((part) => part.includes('cell'));

/**
 * Of a selection across cells, some text may stay, and whole columns may go. All that wasn't selected
 * must still be there.
 */
function checkCellsReplaced(before: Writing, after: Writing, inserted: string): string | undefined {
  const { text } = withoutSelected(before);
  const letters = lettersOf(after.text);
  // Pasted cells lie between others.
  const isKept =
    isSubsequence(lettersOf(text), letters) &&
    isMadeOf(letters, lettersOf(before.text + inserted + inserted));
  return isKept ? undefined : 'replace cells: the text is another';
}

const partAt = ({ text, parts }: Writing, offset: number) =>
  parts[text.slice(0, offset).split('\n').length - 1] ?? '';

/** Whether the selection begins and ends in cells, which may be selected as a whole. */
const isAmongCells = (writing: Writing) =>
  !isCaret(writing) &&
  writing.selected.flat().every((offset) => partAt(writing, offset).includes('cell'));

/** The lines outside of cells, without what is selected of them. */
function readAroundCells({ text, parts, selected }: Writing): string {
  let rest = text;
  for (const [start, end] of selected.toReversed()) {
    const lineBreaks = rest.slice(start, end).replaceAll(/[^\n]/g, '');
    rest = rest.slice(0, start) + lineBreaks + rest.slice(end);
  }
  return rest
    .split('\n')
    .filter((_, line) => !parts[line]?.includes('cell'))
    .join('');
}

/** Pasted cells may replace any others and what is selected, but nothing else around their table. */
function checkCellsPasted(before: Writing, after: Writing, pasted: string): string | undefined {
  const letters = lettersOf(after.text);
  return isSubsequence(lettersOf(readAroundCells(before)), letters) &&
    isSubsequence(lettersOf(pasted), letters)
    ? undefined
    : 'paste cells: the text is another';
}

/** What replaces a selection that begins in a cell goes into that cell. */
function checkPlaceInCells(before: Writing, after: Writing, inserted: string): string | undefined {
  const [start] = before.selected[0] ?? [0];
  const caret = after.selected.at(-1)?.[1] ?? 0;
  const isSamePlace =
    lettersOf(after.text.slice(0, caret)) === lettersOf(before.text.slice(0, start) + inserted);
  const isInCell = (writing: Writing, offset: number) => partAt(writing, offset).includes('cell');
  // A table within the selection is replaced as a whole.
  const isAll = isEqual(before.selected, [[0, before.text.length]]) || before.isAroundCells;
  const isTableKept = !isAll && before.selected.flat().every((offset) => isInCell(before, offset));
  return isSamePlace && (!isTableKept || isInCell(after, caret))
    ? undefined
    : 'replace cells: the text is elsewhere';
}

function checkRemoved(before: Writing, after: Writing, keys: string): string | undefined {
  const { text, caret } = withoutSelected(before);
  if (!isCaret(before)) {
    return isAmongCells(before)
      ? checkCellsReplaced(before, after, '')
      : comparePlaced(after, text.slice(0, caret), text.slice(caret), 'remove the selection');
  }
  const isBackwards = keys.includes('Backspace');
  const isWord = keys.startsWith('Control');
  const side = isBackwards ? text.slice(0, caret) : text.slice(caret);
  const pattern = isWord
    ? isBackwards
      ? /(?:[^\s]+\s*|\s+)$/u
      : /^(?:\s*[^\s]+\s?|\s+)/u
    : isBackwards
      ? lastSign
      : /^(?:\n?―|.)/su;
  const most = pattern.exec(side)?.[0] ?? '';
  const removed = lettersOf(text).length - lettersOf(after.text).length;
  if (removed < 0 || removed > lettersOf(most).length) return `${keys}: removed ${removed} signs`;
  const gone = isBackwards ? lettersOf(side).length - removed : removed;
  const start = isBackwards ? lettersOf(side).slice(0, gone) : lettersOf(text.slice(0, caret));
  const end = isBackwards ? lettersOf(text.slice(caret)) : lettersOf(side).slice(gone);
  if (lettersOf(after.text) !== start + end) return `${keys}: removed other letters`;
  const spaces = countSpaces(text) - countSpaces(after.text);
  if (spaces > countSpaces(most) + 2 || spaces < -1) return `${keys}: spaces are lost`;
  const newCaret = after.selected[0]?.[0] ?? 0;
  return lettersOf(after.text.slice(0, newCaret)) === start
    ? undefined
    : `${keys}: the caret is elsewhere`;
}

const checkKnown = ({ text }: Writing, { texts, isIncomplete }: History) =>
  texts.has(lettersOf(text)) || isIncomplete
    ? undefined
    : 'undo or redo: the text was never like that';

/** The caret belongs to where the two texts differ. */
function checkReturned(before: Writing, after: Writing, history: History): string | undefined {
  if (!history.texts.has(lettersOf(after.text))) return checkKnown(after, history);
  const [old, now] = [lettersOf(before.text), lettersOf(after.text)];
  if (old === now) return undefined;
  let start = 0;
  while (start < now.length && old[start] === now[start]) start++;
  let end = 0;
  while (end < now.length && old.at(-1 - end) === now.at(-1 - end)) end++;
  // Where letters repeat, either of them may be the ones that came or went.
  const shorter = Math.min(old.length, now.length);
  const edges = [
    ...[start, now.length - Math.min(end, shorter - start)],
    ...[Math.min(start, shorter - end), now.length - end],
  ];
  const countLetters = (length: number) => lettersOf(after.text.slice(0, length)).length;
  const isNear = after.selected.flat().some((caret) => {
    // Of a cell whose text a paste has replaced by the same, it may be anywhere.
    const isInCell = partAt(after, caret).includes('cell');
    const lineStart = after.text.lastIndexOf('\n', caret - 1) + 1;
    const lineLength = after.text.slice(lineStart).search(/\n|$/);
    const [first, last] = isInCell ? [lineStart, lineStart + lineLength] : [caret, caret];
    return countLetters(last) >= Math.min(...edges) && countLetters(first) <= Math.max(...edges);
  });
  return isNear ? undefined : 'undo or redo: the caret is elsewhere';
}

const checkLetters = (before: Writing, after: Writing, what: string) =>
  lettersOf(before.text) === lettersOf(after.text) ? undefined : `${what}: the text is another`;

function checkKept(before: Writing, after: Writing, what: string): string | undefined {
  const changed = checkLetters(before, after, what);
  if (changed) return changed;
  if (Math.abs(countSpaces(before.text) - countSpaces(after.text)) > 1) {
    return `${what}: spaces are lost`;
  }
  // One that leads out of a table may end with that.
  const isSame = lettersOf(readSelected(before)) === lettersOf(readSelected(after));
  return isSame || hasCells(before) ? undefined : `${what}: the selection is another`;
}

const insertedSigns: Record<string, string> = { 'Horizontal line': '―', Emoji: '🎉' };

/** Returns what went wrong with a step, going by the text before and after it. */
export function checkStep(
  step: Step,
  before: Writing,
  after: Writing,
  history: History,
): string | undefined {
  if (!after.hasFocus) return 'the focus has left the text';
  if (redoing.includes(nameCommand(step)) && history.mayRedo === false) {
    return checkLetters(before, after, 'redo after another edit');
  }
  switch (step.kind) {
    case 'type':
      return checkTyped(before, after, step.text);
    case 'choose': {
      // What is selected becomes the first cell.
      if (step.button === 'Table') return checkLetters(before, after, step.button);
      if (['Undo', 'Redo'].includes(step.button)) return checkReturned(before, after, history);
      const inserted = insertedSigns[step.button];
      // The caret goes behind the marked words, so that the next ones aren't marked.
      if (step.button === 'Highlight') return checkLetters(before, after, step.button);
      return inserted === undefined
        ? checkKept(before, after, step.button)
        : checkInserted(before, after, inserted);
    }
    case 'visitSubject':
      return checkLetters(before, after, step.kind) ?? checkClicked(before, after, step.at);
    case 'look':
      return checkKept(before, after, `look at ${step.button}`);
    case 'tripleClick':
      return checkKnown(after, history);
    case 'click':
    case 'select':
      return checkLetters(before, after, step.kind);
    case 'drag':
      return checkDragged(before, after);
    case 'breakAndJoin':
      return isCaret(before) && !isJoined(before, after)
        ? 'Enter and Backspace: the text is another'
        : undefined;
    case 'undoAndRedo':
      // Where there is nothing to undo, redo may bring back what was undone before.
      return before.text === after.text || history.texts.has(lettersOf(after.text))
        ? undefined
        : 'undo and redo: the text is another';
    case 'link':
      // The address of a link that is there already only changes.
      if (lettersOf(before.text) !== lettersOf(after.text)) {
        return checkInserted(before, after, linkUrl);
      }
      return countSpaces(before.text) === countSpaces(after.text)
        ? undefined
        : 'make a link: spaces are lost';
    case 'picture':
      return checkInserted(before, after, '▣');
    case 'pasteFrom':
      return checkInserted(before, after, readCopied(step.program));
    case 'source':
      return checkLetters(before, after, 'look at the source');
    case 'save':
    case 'reopen':
      return undefined;
    case 'press':
      return checkKeys(step.keys, before, after, history);
  }
}

/** What was selected before the click isn't any more, and the caret is at the click. */
function checkClicked(before: Writing, after: Writing, at: number): string | undefined {
  const offset = toOffset(before, at);
  const { text } = before;
  if (/[▣―@]/.test(text.slice(Math.max(0, offset - 1), offset + 1))) return undefined;
  // Behind a text that fills its cell, the press is outside of that.
  const isAtEnd = /^(?:\n|$)/.test(text.slice(offset));
  if (isAtEnd && partAt(before, offset).includes('cell')) return undefined;
  const [caret = -1] = after.selected[0] ?? [];
  return isCaret(after) && Math.abs(caret - offset) <= 1
    ? undefined
    : 'click back into the text: the caret is elsewhere';
}

/** Rules stay behind when the text around them is dragged away. */
const sortLetters = ({ text }: Writing) => [...lettersOf(text).replaceAll('―', '')].sort().join('');

const countLines = ({ text }: Pick<Writing, 'text'>) => text.split('\n').length;

function checkDragged(before: Writing, after: Writing): string | undefined {
  if (sortLetters(before) !== sortLetters(after)) return 'drag: text came or went';
  const isWords = !/[\n―]/.test(readSelected(before));
  // Beside a horizontal line, they get a line of their own.
  const isBroken = isWords && countLines(after) > countLines(before) + 1;
  if (isBroken) return 'drag: a line is broken';
  const isLost = isWords && countSpaces(after.text) < countSpaces(before.text);
  if (isLost) return 'drag: spaces are lost';
  const isOther =
    !isCaret(after) && lettersOf(readSelected(after)) !== lettersOf(readSelected(before));
  return isWords && isOther ? 'drag: another text is selected' : undefined;
}

function checkKeys(
  keys: string,
  before: Writing,
  after: Writing,
  history: History,
): string | undefined {
  switch (keys) {
    case 'Enter':
    case 'Shift+Enter':
      return checkInserted(before, after, '\n');
    case 'Backspace':
    case 'Delete':
    case 'Control+Backspace':
    case 'Control+Delete':
      return checkRemoved(before, after, keys);
    case 'Tab':
    case 'Shift+Tab':
      return checkLetters(before, after, keys);
    case 'Control+z':
    case 'Control+y':
      return checkReturned(before, after, history);
    case 'Control+x':
      return isCaret(before) ? checkKept(before, after, 'cut') : checkRemoved(before, after, 'cut');
    case 'Control+v':
      return checkPasted(before, after, history);
    default:
      return before.text === after.text ? undefined : `${keys}: the text is another`;
  }
}

export function remember(step: Step, before: Writing, after: Writing, history: History): void {
  const isCopy = step.kind === 'press' && ['Control+c', 'Control+x'].includes(step.keys);
  if (isCopy && !isCaret(before)) {
    // Whole cells bring their table, which is no part of a line.
    history.clipboard = readSelected(before) + (before.hasSelectedCells ? '\n' : '');
    history.hasCopiedCells = before.selected.some(([start]) =>
      partAt(before, start).includes('cell'),
    );
  }
  if (step.kind === 'pasteFrom') {
    history.clipboard = readCopied(step.program);
    history.hasCopiedCells = step.program === 'spreadsheet';
  }
  history.texts.add(lettersOf(after.text));
  // Going back three times can lead from one blank to another.
  const isReturning = returning.includes(nameCommand(step));
  const read = isReturning ? (text: string) => text : lettersOf;
  if (read(before.text) !== read(after.text)) history.mayRedo = isReturning;
  if (step.kind !== 'type') return;
  if (!isCaret(before) && hasCells(before)) history.isIncomplete = true;
  for (const { text, caret } of [withoutSelected(before), withPicture(before)]) {
    for (let length = isCaret(before) ? 0 : 1; length < step.text.length; length++) {
      const typed = text.slice(0, caret) + step.text.slice(0, length) + text.slice(caret);
      history.texts.add(lettersOf(typed));
    }
  }
}

/** Compares what the editor shows with the mail that leaves. */
export function checkMail(
  shown: Writing,
  mail: Pick<Writing, 'text' | 'parts'>,
): string | undefined {
  if (shown.text !== mail.text) return 'save: the mail has another text';
  return isEqual(shown.parts, mail.parts) ? undefined : 'save: text belongs to another part';
}
