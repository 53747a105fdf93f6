/*
 * Applies typing, deletion, paragraph breaks and composing to the document. The input handler
 * picks a command by the event's type and hands types it doesn't know to `next`. A paragraph break
 * has its own function, because inside a void it tries to leave the void before it falls back to
 * splitting. Text being composed is only set on the controller, once an expanded selection has
 * been deleted.
 */
import type { EngineController, Hooks } from '../../engine/index.ts';
import {
  deleteBackwardAtRange,
  deleteExpandedAtRange,
  EdgePoint,
  insertEmptyBlock,
  insertText,
  moveToStartOfNextText,
  nextBreak,
  Selection,
  splitBlock,
  TextPoint,
} from '../../model/index.ts';
import { OstrandSelectEvent } from './OstrandSelectEvent.ts';

/** One press of a delete key removes one character, however many units it has. */
function countCharacters(text: string): number {
  let count = 0;
  // Walks from break to break, so an emoji of two units counts once; empty text gives 0.
  for (let offset = 0; offset < text.length; offset = nextBreak(text, offset)) count += 1;
  return count;
}

function isInVoid(controller: EngineController): boolean {
  const { document, selection } = controller.value;
  return selection.isCollapsed && document.hasVoidParent(selection.anchor.key, controller);
}

/** Typing, deleting and line breaks. A reader takes none of them. */
export const onOstrandInput: Hooks['onOstrandInput'] = ({ detail }, controller, next) => {
  if (controller.readOnly) return null;
  const { selection } = controller.value;
  switch (detail.type) {
    case 'insertText':
      return detail.data ? controller.command(insertText, detail.data) : next();
    case 'compositionStart':
      performance.mark('compositionStart');
      // The selected content goes before composing begins, so that the new text takes its place. A
      // caret in a void first moves to the next text.
      if (selection.isExpanded) return controller.command('del');
      return isInVoid(controller) ? controller.command(moveToStartOfNextText) : next();
    case 'deleteContentBackward':
      return controller.command(
        deleteBackwardAtRange,
        selection,
        countCharacters(detail.data ?? ''),
      );
    case 'insertParagraph':
      return insertParagraph(controller);
    default:
      return next();
  }
};

function insertParagraph(controller: EngineController) {
  const { document, selection } = controller.value;
  if (!isInVoid(controller)) return controller.command(splitBlock);
  const { key } = selection.anchor;
  const node = document.getClosestVoid(key, controller);
  // The caret's text is the document's last node, so no later text could take the caret; an empty
  // block is added behind the void.
  if (node && document.getLastNode().key === key) {
    return controller.command(insertEmptyBlock, new EdgePoint({ key: node.key, edge: 'after' }));
  }
  // Elsewhere, Enter in a void changes no content: the caret goes to offset 0 of the next text.
  const text = document.getNextText(selection.focus.key);
  if (!text) return controller.command(splitBlock);
  const caret = Selection.at(new TextPoint({ key: text.key, offset: 0 }));
  return controller.run('onOstrandSelect', new OstrandSelectEvent({ selection: caret }));
}

/** Shows what an input method is composing. */
export const onOstrandComposingChange: Hooks['onOstrandComposingChange'] = (
  text = '',
  controller,
) => {
  if (controller.readOnly) return null;
  if (text === '') performance.mark('compositionEnd');
  const { selection } = controller.value;
  if (selection.isExpanded) deleteExpandedAtRange(controller, selection);
  return controller.setComposing(text);
};
