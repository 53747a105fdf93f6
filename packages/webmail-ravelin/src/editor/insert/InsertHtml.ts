import { BaseObject } from '../../class/BaseObject.ts';
import { isElement } from '../../dom/domUtils.ts';
import { fillEmptyBlock } from '../core/contentHelpers.ts';
import { dtd } from '../core/dtd.ts';
import * as domHelper from '../dom/domHelper.ts';
import { splitInlineParents } from '../format/inlineFormat.ts';
import { deleteBehindTable } from '../table/TextBehindTable.ts';
import type { Editor, EditorPlugin, EditorRange } from '../types.ts';
import { takeLineEnd } from './lineEnd.ts';
import { isTopParent, splitBlock, splitNodesLiMode } from './splitting.ts';

export interface InsertHtmlOptions {
  /** The insertion makes no undo level of its own. */
  cancelAddUndo?: boolean;
  /** Only for markup of our own, and for what the sanitiser has returned. */
  isSanitized?: boolean;
}

/** The command through which all markup reaches the caret. Fragments must be sanitised. */
export class InsertHtml extends BaseObject implements EditorPlugin {
  static override className = 'InsertHtml';

  initPlugin(editor: Editor): void {
    editor.commands.inserthtml = {
      // It records its levels itself, if the caller wants them.
      notNeedUndo: 1,
      execCommand(
        _name,
        content: string | DocumentFragment,
        { cancelAddUndo, isSanitized }: InsertHtmlOptions = {},
      ) {
        const record = () => {
          if (!cancelAddUndo && this.hasCommand('addundo')) this.execCommand('addundo', {});
        };
        record();
        if (typeof content !== 'string') insertFragment(this, content);
        else insertFragment(this, isSanitized ? parseHtml(content) : this.sanitize(content));
        record();
      },
    };
  }
}

function parseHtml(html: string): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = domHelper.withoutFillChar(html);
  return template.content;
}

function insertFragment(editor: Editor, fragment: DocumentFragment): void {
  const endsLine = takeLineEnd(fragment) !== undefined;
  const nodes = [...fragment.childNodes];
  const last = nodes.at(-1);
  if (!last) return;
  const range = deleteSelection(editor);
  const blocks = nodes.filter(isElement).filter(domHelper.isBlockElm);
  const line = domHelper.findParent(
    range.startContainer,
    (element) => isTopParent(element) || domHelper.isBlockElm(element),
    true,
  );
  if (blocks.length === 0) {
    range.insertNode(fragment).setEndAfter(last).collapse();
  } else if (line && canStandBeside(line, blocks)) {
    insertBetweenLines(editor, range, line, fragment, endsLine);
  } else {
    splitInlineParents(range);
    range.insertNode(fragment);
    placeCaretAtEnd(editor, range, last);
  }
  for (const block of blocks) if (block.isConnected) fillEmptyBlock(block, editor);
  range.select(true);
}

const findCell = (node: Node) => domHelper.findParentByTagName(node, ['td', 'th'], true);

/** Deletes what is selected in several cells of a table. The browser would delete one that is all selected. */
function emptyCells(editor: Editor, range: EditorRange): boolean {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const [first, last] = [findCell(startContainer), findCell(endContainer)];
  const table = first?.closest('table');
  if (!table || !last || first === last || last.closest('table') !== table) return false;
  const selected = range.toNative();
  const cells = [...table.rows].flatMap((row) => [...row.cells]);
  for (const cell of cells.filter((other) => selected.intersectsNode(other))) {
    const content = editor.getDoc().createRange();
    content.selectNodeContents(cell);
    if (cell === first) content.setStart(startContainer, startOffset);
    if (cell === last) content.setEnd(endContainer, endOffset);
    content.deleteContents();
    if (cell !== first) fillEmptyBlock(cell, editor);
  }
  range.setStart(startContainer, startOffset).collapse(true);
  return true;
}

/** Lets the browser delete the selection, since it also joins the lines at both ends. */
function deleteSelection(editor: Editor): EditorRange {
  const { selection } = editor;
  deleteBehindTable(editor);
  const range = selection.getRange();
  if (range.collapsed || emptyCells(editor, range)) return range;
  range.select(true);
  editor.getDoc().execCommand('delete');
  const { firstChild, lastChild } = editor.getBody();
  // Of a whole mail, the browser may leave a line break.
  const isEmpty = !firstChild || (firstChild === lastChild && domHelper.isBr(firstChild));
  if (!isEmpty) return selection.getRange().collapse(true);
  return selection.createRange().setStartAtFirst(editor.renderEmptyBlock()).collapse(true);
}

const isList = (node: Node) => /^[OU]L$/.test(node.nodeName);

/** The items of a list that is inserted into an item join the list around it. */
const joinsList = (line: Node, blocks: readonly Node[]) =>
  domHelper.isTagNode(line, 'li') && blocks.every(isList);

function canStandBeside(line: HTMLElement, blocks: readonly HTMLElement[]): boolean {
  const { parentElement } = line;
  if (!parentElement || isTopParent(line)) return false;
  return (
    joinsList(line, blocks) ||
    blocks.every(({ tagName }) => !!dtd[parentElement.tagName]?.[tagName])
  );
}

/**
 * Splits the caret's line. Loose content at both ends of what is inserted joins the two halves. With
 * `endsLine`, the caret goes on in the second half, even if that is empty.
 */
function insertBetweenLines(
  editor: Editor,
  range: EditorRange,
  line: HTMLElement,
  fragment: DocumentFragment,
  endsLine: boolean,
): void {
  const nodes = [...fragment.childNodes];
  const firstBlock = splitNodesLiMode(fragment)[0].length;
  const lastBlock = nodes.findLastIndex(domHelper.isBlockElm);
  const hasContent = (node: Node) => !domHelper.isEmptyNode(node);
  // Hidden markers alone don't need a line.
  const start = nodes.slice(0, firstBlock).some(hasContent) ? firstBlock : 0;
  const end = nodes.slice(lastBlock + 1).some(hasContent) ? lastBlock + 1 : nodes.length;
  const inner = nodes.slice(start, end);
  const between = joinsList(line, inner.filter(domHelper.isBlockElm))
    ? inner.flatMap((node) => (isList(node) ? [...node.childNodes] : node))
    : inner;

  const rest = splitBlock(range, line);
  line.append(...nodes.slice(0, start));
  line.after(...between);
  rest.prepend(...nodes.slice(end));

  const last = nodes.slice(end).at(-1);
  const lastInner = between.filter(isElement).findLast(domHelper.isBlockElm);
  if (last) {
    range.setEndAfter(last).collapse();
  } else if (lastInner && !endsLine && !isCaretBarrier(lastInner)) {
    placeCaretAtEnd(editor, range, lastInner);
    if (!hasContent(rest)) rest.remove();
  } else {
    if (!hasContent(rest)) editor.fillNode(rest);
    range.setStartAtFirst(findLineStart(rest)).collapse(true);
  }
  if (!hasContent(line)) line.remove();
}

/** Nobody can write in a rule, or behind a table that ends the text. */
function isCaretBarrier(node: Element): boolean {
  const last = domHelper.findLastDeepChild(node);
  const table = domHelper.findParentByTagName(last, 'table');
  return domHelper.isTagNode(node, 'hr') || (!!table && node.contains(table));
}

function placeCaretAtEnd(editor: Editor, range: EditorRange, last: ChildNode): void {
  if (isElement(last) && isCaretBarrier(last)) {
    const next = last.nextSibling ?? editor.getEmptyBlock();
    if (!next.parentNode) last.after(next);
    range.setEndAfter(last).collapse();
    if (domHelper.isBlockElm(next)) range.setEndAtFirst(next).collapse();
    return;
  }
  const deepest = domHelper.findLastDeepChild(last) ?? last;
  if (domHelper.isText(deepest) || domHelper.isBlockElm(deepest)) range.setEndAtLast(deepest);
  else if (domHelper.isBr(deepest)) range.setEndBefore(deepest);
  else range.setEndAfter(deepest);
  range.collapse();
}

function findLineStart(line: HTMLElement): Node {
  const first = domHelper.findFirstDeepChild(line);
  return first && domHelper.isText(first) ? first : line;
}
