import { Deferred } from '../../deferred/Deferred.ts';
import { append } from '../../dom/domUtils.ts';
import { correctContainerTpl } from '../../templates/editorChrome.ts';
import type { Editor } from '../types.ts';
import type {
  CorrectionEdit,
  CorrectionItem,
  CorrectionMark,
  CorrectionResult,
  CorrectionState,
} from './corrections.ts';

/** How far to the right of a mark the pointer still belongs to it. */
const EDITOR_MARGIN = 24;
const marginAbove = 6;

const markClass = 'e_smart_correct_item';

/** A run of a text, with the edit that would replace it. */
export interface CorrectionSegment {
  text: string;
  edit?: CorrectionEdit;
}

export interface CorrectionHit {
  item: CorrectionItem;
  correctNode: HTMLElement;
  edit: CorrectionEdit;
  editIndex: number;
}

/**
 * The marks lie over the text, beside the body: in it, they would be in the way of the keys that
 * delete, and of what reads the mail.
 */
export function addCorrectContainer(plugin: CorrectionState, editor: Editor): HTMLElement {
  if (!plugin.__oCorrectContainer?.isConnected) {
    plugin.__oCorrectContainer = append(editor.getDoc().documentElement, correctContainerTpl());
    plugin.__oCorrectContainer.ariaHidden = 'true';
  }
  return plugin.__oCorrectContainer;
}

export function removeCorrectContainer(plugin: CorrectionState): void {
  plugin.__oCorrectContainer?.remove();
  plugin.__oCorrectContainer = null;
}

/** The edits to show, by their position. Of two at one position, the later one counts. */
export function correctResultFilter(
  editor: Pick<Editor, 'cfg_smartcorrect_accept_func'>,
  { edits }: CorrectionResult,
): Map<number, CorrectionEdit> {
  const accept = editor.cfg_smartcorrect_accept_func;
  const shown = (Array.isArray(edits) ? edits : []).filter(
    (edit) => edit && !edit.hasCorrected && (!accept || accept(edit.confidence) === true),
  );
  return new Map(shown.map((edit) => [Number(edit.pos), edit]));
}

/** An edit inside another one, or whose mistake isn't there any more, gets no segment. */
export function splitIntoSegments(
  text: string,
  edits: ReadonlyMap<number, CorrectionEdit>,
): CorrectionSegment[] {
  const segments: CorrectionSegment[] = [];
  let end = 0;
  for (const [start, edit] of [...edits].sort(([a], [b]) => a - b)) {
    if (start < end || start >= text.length || !text.startsWith(edit.src, start)) continue;
    if (start > end) segments.push({ text: text.slice(end, start) });
    // An insertion is marked at the character behind it.
    end = start + Math.max(1, edit.src.length);
    segments.push({ text: text.slice(start, end), edit });
  }
  if (end < text.length) segments.push({ text: text.slice(end) });
  return segments;
}

/** Marks the mistakes of the texts that have been checked. */
export function showCorrectResult(
  plugin: CorrectionState,
  editor: Editor,
  items: readonly CorrectionItem[],
): Deferred<unknown> {
  for (const item of items) {
    for (const edit of item.target?.edits ?? []) removeMarks(edit);
    if (!item.target || !item.node.isConnected) continue;
    const edits = correctResultFilter(editor, item.target);
    if (edits.size === 0) continue;
    const segments = splitIntoSegments(item.node.data, edits);
    adjustCorrectPositionByNode(plugin, editor, item, segments);
  }
  return Deferred.createResolvedDeferred();
}

/** The same for texts that have marks already. */
export const adjustCorrectResultPosition = showCorrectResult;

/** Draws the marks of one text. */
export function adjustCorrectPositionByNode(
  plugin: CorrectionState,
  editor: Editor,
  { node }: CorrectionItem,
  segments: readonly CorrectionSegment[],
): void {
  const container = addCorrectContainer(plugin, editor);
  const { scrollX, scrollY } = editor.getWin();
  const range = editor.getDoc().createRange();
  let offset = 0;
  for (const { text, edit } of segments) {
    const start = offset;
    offset += text.length;
    if (!edit) continue;
    range.setStart(node, start);
    range.setEnd(node, offset);
    edit.correctNodes = [...range.getClientRects()]
      .filter(({ width }) => width > 0)
      .map(({ left, top, width, height }) =>
        createMark(container, { left: left + scrollX, top: top + scrollY, width, height }),
      );
  }
}

function createMark(
  container: HTMLElement,
  box: Omit<CorrectionMark, 'correctNode'>,
): CorrectionMark {
  const correctNode = append(container, `<div class="${markClass}"></div>`);
  for (const [name, value] of Object.entries(box)) {
    correctNode.style.setProperty(name, `${value}px`);
  }
  return { correctNode, ...box };
}

export function removeMarks(edit: CorrectionEdit): void {
  for (const { correctNode } of edit.correctNodes ?? []) correctNode.remove();
  edit.correctNodes = undefined;
}

/** Remembers the present marks, for `removeStoreCorrectNodes`. */
export function storeCorrectNodes(plugin: CorrectionState): void {
  const { __oCorrectContainer: container } = plugin;
  if (container) plugin.__oTempCorrectNodes = [...container.children];
}

/** Removes the marks that new ones have replaced. */
export function removeStoreCorrectNodes(plugin: CorrectionState): void {
  for (const mark of plugin.__oTempCorrectNodes) mark.remove();
  plugin.__oTempCorrectNodes = [];
  if (plugin.__oCorrectContainer?.childNodes.length !== 0) return;
  plugin.__oCorrectContainer.remove();
  plugin.__oCorrectContainer = null;
}

/** Finds the mark at a point of the editor's scrolled document. */
export function getCorrectInfoByPosition(
  { __oCorrectCache: items }: Pick<CorrectionState, '__oCorrectCache'>,
  x: number,
  y: number,
): CorrectionHit | undefined {
  let hit: CorrectionHit | undefined;
  for (const item of items) {
    for (const [editIndex, edit] of (item.target?.edits ?? []).entries()) {
      for (const { correctNode, left, top, width, height } of edit.correctNodes ?? []) {
        const isInside =
          x >= left &&
          x <= left + width + EDITOR_MARGIN &&
          y >= top - marginAbove &&
          y <= top + height;
        if (isInside) hit = { item, correctNode, edit, editIndex };
      }
    }
  }
  return hit;
}
