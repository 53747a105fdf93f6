/*
 * Maps key presses to editing commands. The handler looks for the first table entry whose test
 * accepts the event, cancels the browser's own action and runs the entry; plain characters and
 * unmatched keys go on to `next`. Deletions are wrapped so that a void which the caret faces is
 * selected and nothing is deleted on that press. The helpers count offsets in string units but
 * step over whole characters, so that they don't cut one in half.
 */
import { type EngineController, type Hooks, hotkeys } from '../../engine/index.ts';
import {
  type Block,
  deleteBackward,
  deleteForward,
  deleteWordBackward,
  deleteWordForward,
  type EditorController,
  insertText,
  insertTextByKey,
  nextBreak,
  previousBreak,
  removeTextByKey,
  SelectionTrigger,
  Text,
} from '../../model/index.ts';
import { shoudStopInsideVoid } from './onOstrandSelect.ts';

/**
 * The result is handed back as the result of the key handler.
 */
type KeyAction = (controller: EngineController) => unknown;

const { MoveBackward, MoveForward } = SelectionTrigger;

/** A picture beside the caret is selected first, so that no key press deletes it unseen. */
const afterVoid =
  (
    direction: typeof MoveBackward | typeof MoveForward,
    action: (controller: EditorController) => unknown,
  ): KeyAction =>
  (controller) =>
    shoudStopInsideVoid(controller, direction) || controller.command(action);

/**
 * Distances from the offset to both ends of its line, where only line feeds part lines, not
 * wrapping. In 'ab\ncd' at offset 4, the line runs from 3 to 5, so both are 1. At offset 3,
 * `before` would be 0 and is raised to 1.
 */
function getLine({ text }: Block, offset: number): { before: number; after: number } {
  const start = text.lastIndexOf('\n', offset - 1) + 1;
  const end = text.indexOf('\n', offset);
  // At a line's edge, the line feed itself goes.
  return {
    before: Math.max(offset - start, 1),
    after: Math.max((end < 0 ? text.length : end) - offset, 1),
  };
}

/** Swaps the letters beside the caret; at the end of a text, the last two. */
function transposeCharacter(controller: EditorController): void {
  const { document, selection } = controller.value;
  const { anchor } = selection;
  const node = document.getNode(anchor.key);
  if (selection.isExpanded || anchor.isEdgePoint || !(node instanceof Text)) return;
  const { text } = node;
  // In 'abc' at offset 1, 'a' is removed and put back at 1, giving 'bac'. At offset 3, `middle`
  // steps back to 2, so 'b' and 'c' change places. If `middle` is 0, no letter stands in front to
  // swap.
  const middle = anchor.offset < text.length ? anchor.offset : previousBreak(text, anchor.offset);
  if (middle === 0) return;
  const start = previousBreak(text, middle);
  const before = text.slice(start, middle);
  const after = text.slice(middle, nextBreak(text, middle));
  // Normalizing waits until the letter is back, so it doesn't act on the text between the two
  // steps, and the key and offset stay good for the second.
  controller.withoutNormalizing(() => {
    removeTextByKey(controller, node.key, start, before);
    insertTextByKey(controller, node.key, start + after.length, before);
  });
}

/** Takes back an accent or a vowel sign, which was typed after its letter. */
function deleteLastSign(controller: EditorController): boolean {
  const { document, selection } = controller.value;
  const { anchor } = selection;
  const node = document.getNode(anchor.key);
  if (selection.isExpanded || anchor.isEdgePoint || !(node instanceof Text)) return false;
  const start = previousBreak(node.text, anchor.offset);
  // The slice is the one character before the caret. A mark matches only behind a letter, with or
  // without other marks between: 'e' followed by a combining acute loses just the acute, while a
  // precomposed 'é' or an emoji gives no match and is left to `deleteBackward`.
  const [sign] = /(?<=^\p{L}\p{M}*)\p{M}$/u.exec(node.text.slice(start, anchor.offset)) ?? [];
  if (!sign) return false;
  controller.command(removeTextByKey, node.key, anchor.offset - sign.length, sign);
  return true;
}

/**
 * The first test that matches wins, so where two accept the same press, the earlier entry decides.
 */
const keyActions: readonly (readonly [test: (typeof hotkeys)['isUndo'], action: KeyAction])[] = [
  [
    hotkeys.isDeleteBackward,
    afterVoid(MoveBackward, (each) => deleteLastSign(each) || deleteBackward(each)),
  ],
  [hotkeys.isDeleteForward, afterVoid(MoveForward, (each) => deleteForward(each))],
  [hotkeys.isDeleteWordBackward, afterVoid(MoveBackward, deleteWordBackward)],
  [hotkeys.isDeleteWordForward, afterVoid(MoveForward, deleteWordForward)],
  [
    hotkeys.isDeleteLineBackward,
    afterVoid(MoveBackward, (controller) =>
      deleteBackward(controller, (block, offset) => getLine(block, offset).before),
    ),
  ],
  [
    hotkeys.isDeleteLineForward,
    afterVoid(MoveForward, (controller) =>
      deleteForward(controller, (block, offset) => getLine(block, offset).after),
    ),
  ],
  [
    hotkeys.isSplitBlock,
    (controller) => controller.run('onOstrandInput', { detail: { type: 'insertParagraph' } }),
  ],
  // With Shift, a line break within the paragraph.
  [hotkeys.isEnter, (controller) => controller.command(insertText, '\n')],
  [hotkeys.isTransposeCharacter, (controller) => controller.command(transposeCharacter)],
  [hotkeys.isSelectAll, (controller) => controller.dispatch('core:selectAll')],
];

/** What keys do that no plug-in has taken. Letters arrive through the text area. */
export const onKeyDown: Hooks['onKeyDown'] = (event, controller, next) => {
  // Named keys such as 'Enter' are longer than one character, so they still reach the tests, as
  // does a letter held with Ctrl, Meta or Alt.
  const isLetter = event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
  const action = isLetter ? undefined : keyActions.find(([test]) => test(event))?.[1];
  if (!action) return next();
  event.preventDefault();
  return action(controller);
};
