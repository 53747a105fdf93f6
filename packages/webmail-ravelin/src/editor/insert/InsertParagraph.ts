/*
 * Registers two commands that put an empty line before or after a block and move the caret into
 * it. Both go through one function, which starts from the given node or from the start of the
 * selection.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin } from '../types.ts';

/** Adds an empty line around a block, for example above a table that starts the mail. */
export class InsertParagraph extends BaseObject implements EditorPlugin {
  static override className = 'InsertParagraph';

  initPlugin(editor: Editor): void {
    editor.commands.insertparagraphbefore = {
      execCommand(_name, node?: Node) {
        insertParagraph(this, 'before', node);
      },
    };
    editor.commands.insertparagraphafter = {
      execCommand(_name, node?: Node) {
        insertParagraph(this, 'after', node);
      },
    };
  }
}

function insertParagraph(editor: Editor, side: 'before' | 'after', node?: Node): void {
  const { selection } = editor;
  // Read before the cell selection is cleared, so the starting point does not depend on what that
  // command does to the selection.
  const source = node ?? selection.getRange().startContainer;
  if (editor.hasCommand('clearalltableselected')) editor.execCommand('clearalltableselected');
  const block = findOutermostPart(source);
  // A line beside the body would lie outside the text, so nothing is inserted then.
  if (!block || domHelper.isBody(block)) return;
  const paragraph = editor.getEmptyBlock();
  // `side` is itself the name of the DOM method: 'before' calls `block.before(paragraph)`.
  block[side](paragraph);
  selection.createRange().setStartAtFirst(paragraph).setCursor(false, true);
}

/** The block around a node, or what lets that block scroll sideways. */
function findOutermostPart(source: Node): HTMLElement | null {
  const block = domHelper.findParent(
    source,
    (element) => domHelper.isBlockElm(element) || domHelper.isBody(element),
    true,
  );
  const wrapper = block?.parentElement;
  return wrapper?.classList.contains(domHelper.EDITOR_WRAP_CLASS) ? wrapper : block;
}
