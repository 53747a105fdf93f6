/*
 * Finds mistakes in the editor's texts through the host's request function and has them marked.
 * getAllTextNodes makes the items, and doCorrect sorts them into groups of short texts and single
 * long ones, whose requests are chained one after the other. An answer is filtered and matched to
 * its texts by index; setTarget then stores the edits on the item and moves them to the present
 * text before showCorrectResult runs. Ignored words and hasFailed live in the plugin and outlast a
 * run.
 */
import { Deferred } from '../../deferred/Deferred.ts';
import type { Editor } from '../types.ts';
import { showCorrectResult } from './correctionDisplay.ts';
import type {
  CorrectionAnswer,
  CorrectionItem,
  CorrectionResult,
  CorrectionState,
} from './corrections.ts';
import { followText } from './followText.ts';
import { findTextNodes, typoClass } from './textToCheck.ts';

/** The most characters of a request, and of a piece of a long text. */
export const CORRECT_MAX_LENGTH = 4000;
/** The most texts of a request. */
export const CORRECT_MAX_LIST_LENGTH = 50;

export const splitSentenceChar = { cn: [...'。！？；…'], en: [...'.!?;\n'] };
const sentenceEnds = new Set([...splitSentenceChar.cn, ...splitSentenceChar.en]);

/** A part of a long text. */
export interface TextPiece {
  text: string;
  /**
   * Offset in the whole text, in UTF-16 units, which turns a position in the piece into one in the
   * text.
   */
  start: number;
}

export function getAllTextNodes(doc: Document, uncheckedSelector?: string): CorrectionItem[] {
  // A word that the spell check has marked has its suggestions there.
  const selector = [uncheckedSelector, `.${typoClass}`].filter(Boolean).join();
  return findTextNodes(doc.body, selector).map((node) => ({
    node,
    sourceText: node.data,
    markedText: node.data,
  }));
}

/** Takes as many texts as fit into one request. */
export function combindToCorrect<Entry extends string | CorrectionItem>(
  entries: readonly Entry[],
  startIndex: number,
): { requestList: Entry[]; nextIndex: number } {
  let nextIndex = startIndex;
  let length = 0;
  // An entry that is over the limit by itself gives an empty list and an unchanged nextIndex, on
  // which the callers' loops would never end. So doCorrect sends long nodes elsewhere, and
  // splitText makes no piece above the limit.
  for (const entry of entries.slice(startIndex, startIndex + CORRECT_MAX_LIST_LENGTH)) {
    length += (typeof entry === 'string' ? entry : entry.node.data).length;
    if (length > CORRECT_MAX_LENGTH) break;
    nextIndex += 1;
  }
  return { requestList: entries.slice(startIndex, nextIndex), nextIndex };
}

/** Cuts a long text at the ends of its sentences, which are in no piece. */
export function splitText(text: string): TextPiece[] {
  const pieces: TextPiece[] = [];
  let start = 0;
  // The loop goes one step past the last character, to close the piece that no sentence end
  // closes.
  for (let index = 0; index <= text.length; index += 1) {
    const isFull = index - start === CORRECT_MAX_LENGTH;
    if (index < text.length && !isFull && !sentenceEnds.has(text.charAt(index))) continue;
    const piece = text.slice(start, index);
    // A blank piece is dropped, but start moves on all the same, so later pieces keep their true
    // offsets.
    if (piece.trim()) pieces.push({ text: piece, start });
    start = index + 1;
  }
  return pieces;
}

/** Checks the texts, request by request, and marks the mistakes of each as they arrive. */
export function doCorrect(
  plugin: CorrectionState,
  editor: Editor,
  items: readonly CorrectionItem[],
): Deferred<unknown> {
  let chain: Deferred<unknown> = Deferred.createResolvedDeferred();
  let index = 0;
  for (let item = items[index]; item; item = items[index]) {
    const long = item;
    if (long.node.length > CORRECT_MAX_LENGTH) {
      chain = chain.then(() => splitToCorrect(plugin, editor, long));
      index += 1;
    } else {
      // A group ends before the next long text: lengths of 10, 5000 and 20 make three steps.
      const { requestList, nextIndex } = combindToCorrect(items, index);
      chain = chain.then(() => correctGroup(plugin, editor, requestList));
      index = nextIndex;
    }
  }
  return chain;
}

function correctGroup(
  plugin: CorrectionState,
  editor: Editor,
  items: readonly CorrectionItem[],
): Deferred<unknown> {
  for (const item of items) startCheck(item);
  const content = items.map(({ sourceText }) => sourceText);
  return requestCorrections(plugin, editor, content).then((results) => {
    // A text without a result gets an empty target, which counts as checked.
    for (const [index, item] of items.entries()) setTarget(item, results.get(index) ?? {});
    return showCorrectResult(plugin, editor, items);
  });
}

/** Checks one text that is too long for a request. */
export function splitToCorrect(
  plugin: CorrectionState,
  editor: Editor,
  item: CorrectionItem,
): Deferred<unknown> {
  if (item.target) return showCorrectResult(plugin, editor, [item]);
  startCheck(item);
  const pieces = splitText(item.sourceText);
  const texts = pieces.map(({ text }) => text);
  const collected: CorrectionResult[] = [];
  let chain: Deferred<unknown> = Deferred.createResolvedDeferred();
  for (let index = 0; index < texts.length; ) {
    // The callback can run after index has moved on, so it needs this step's own start.
    const firstIndex = index;
    const { requestList, nextIndex } = combindToCorrect(texts, firstIndex);
    chain = chain
      .then(() => requestCorrections(plugin, editor, requestList))
      .then((results) => {
        collected.push(...adjustCorrectResultIndex(pieces, [...results.values()], firstIndex));
      });
    index = nextIndex;
  }
  return chain.then(() => {
    // A missing result would leave its piece unchecked in a text that counts as checked. A text of
    // only blanks and sentence ends has no pieces, sends nothing and gets empty edits.
    if (collected.length !== pieces.length) {
      return Deferred.createRejectedDeferred({ reason: 'INCOMPLETE_REJECT' });
    }
    setTarget(item, { edits: collected.flatMap(({ edits = [] }) => edits) });
    return showCorrectResult(plugin, editor, [item]);
  });
}

/** Turns the positions in pieces, from `firstIndex` on, into those in the whole text. */
export function adjustCorrectResultIndex(
  pieces: readonly TextPiece[],
  results: readonly CorrectionResult[],
  firstIndex: number,
): CorrectionResult[] {
  return results.map(({ edits, extend }) => {
    // With firstIndex 50, index '3' of the answer is piece 53; if that starts at 900, an edit at
    // '7' moves to '907'.
    const index = firstIndex + Number(extend?.index);
    const start = pieces[index]?.start ?? 0;
    return {
      extend: { index: String(index) },
      edits: edits?.map((edit) => ({ ...edit, pos: String(start + Number(edit.pos)) })),
    };
  });
}

/** Removes what the user ignores. */
export function ignoreCorrectResultFilter(
  plugin: Pick<CorrectionState, '__oCorrectIgnoreWords'>,
  { correctResult }: CorrectionAnswer,
): void {
  for (const result of correctResult) {
    result.edits &&= result.edits.filter(({ src }) => !plugin.__oCorrectIgnoreWords.has(src));
  }
}

/** Resolves to the results by the position of their text. */
function requestCorrections(
  plugin: CorrectionState,
  editor: Editor,
  content: string[],
): Deferred<Map<number, CorrectionResult>> {
  const request = editor.cfg_smartcorrect_request_func;
  if (!request) return Deferred.createRejectedDeferred({ reason: 'DISPOSE_REJECT' });
  return request({ content }).then(
    (answer) => {
      if (editor.objectDisposed || !editor.__bCorrectProcessing) {
        return Deferred.createRejectedDeferred({ reason: 'DISPOSE_REJECT' });
      }
      if (!Array.isArray(answer?.correctResult)) {
        return Deferred.createRejectedDeferred({ reason: 'MALFORMED_REJECT' });
      }
      // A well-formed answer ends the outage, so the next failure is reported again.
      plugin.hasFailed = false;
      ignoreCorrectResultFilter(plugin, answer);
      const byIndex = answer.correctResult.flatMap((result) => {
        // A missing, unreadable or out-of-range index finds no content, and its result is dropped.
        // Of two results with the same index, the later one stays.
        const index = result.extend?.index ? Number.parseInt(result.extend.index, 10) : -1;
        return content[index] === undefined ? [] : [[index, result] as const];
      });
      return new Map(byIndex);
    },
    (error) => {
      if (!plugin.hasFailed && !editor.objectDisposed) {
        editor.fire('ShowErrorTips', 'smart.correct.error.fail');
      }
      plugin.hasFailed = true;
      return Deferred.createRejectedDeferred(error);
    },
  );
}

function startCheck(item: CorrectionItem): void {
  // The text may have changed since the item was made, and the edits will count in exactly what is
  // sent.
  item.sourceText = item.node.data;
}

/** The user may have gone on writing meanwhile. */
function setTarget(item: CorrectionItem, target: CorrectionResult): void {
  item.target = target;
  // The edits count in the checked text, so followText has to start from it, and only after target
  // is set, or they would not be moved.
  item.markedText = item.sourceText;
  followText(item);
}
