/*
 * Makes the editor treat a label as a small field of its own when actions, pasted content and keys
 * arrive. A hook that finds no label concerned calls next, which leaves the event to the rest of
 * the editor. For a key, deletion is tried first, then a step across a label's border. The
 * commands change the controller in place, so the deleting functions return only whether they did
 * something.
 */
import { type EngineController, type Hooks, hotkeys } from 'quintel-ostrand/engine';
import {
  Commands,
  type Inline,
  type Node,
  nextBreak,
  Selection,
  Text,
  TextPoint,
} from 'quintel-ostrand/model';
import { InputLabel } from './InputLabel.ts';
import {
  CHANGE_INPUT_LABEL_TEXT,
  changeInputLabelText,
  FOCUS_TO_INPUT_LABEL,
  focusToInputLabel,
  getLabelAtCaret,
} from './inputLabelActions.ts';

interface LabelPayload {
  text?: string;
  node?: Node;
}

export const createOnAction = (): Hooks['onAction'] => (action, controller, next) => {
  // Other actions may carry no payload or a different one, so the fields are optional and are used
  // only once the type has matched.
  const { text, node } = (action.payload ?? {}) as LabelPayload;
  if (action.type === CHANGE_INPUT_LABEL_TEXT) return changeInputLabelText(text, controller);
  if (action.type === FOCUS_TO_INPUT_LABEL) return focusToInputLabel(node, controller);
  const label = getLabelAtCaret(controller);
  // Select all is narrowed to the label at the caret. If the controller knows no such action, the
  // optional call gives undefined and the default goes on.
  if (!label || !controller.isActionFactory('core:isSelectAll')?.(action)) return next();
  return controller
    .command(Commands.moveAnchorToStartOfNode, label)
    .command(Commands.moveFocusToEndOfNode, label);
};

/** A label takes the plain text of whatever is pasted. */
export const createOnOstrandPaste =
  (): Hooks['onOstrandPaste'] =>
  ({ clipboardData }, controller, next) => {
    if (!clipboardData || !getLabelAtCaret(controller)) return next();
    const text = String(clipboardData.getData('text/plain') ?? '');
    // Without plain text the paste ends here unchanged; passing it on could bring other content
    // into the label.
    return text === '' ? controller : controller.command(Commands.insertText, text);
  };

/**
 * Compares the first break with the length: "ab" breaks at 1, which is less than 2, so it is
 * longer than one character.
 */
const isOneCharacter = (text: string) => nextBreak(text, 0) >= text.length;

/** The label whose end is the caret's place, without the caret being in it. */
function getLabelBeforeCaret({ value }: EngineController) {
  const { selection, document, startText } = value;
  const { anchor } = selection;
  // Only a collapsed caret at offset 0 qualifies. If it is inside the label, the text there has no
  // label as its previous sibling, so this case doesn't match.
  if (selection.isExpanded || !startText || !anchor.isTextPoint || anchor.offset > 0) return;
  const previous = document.getPreviousSibling(startText.key);
  return InputLabel.isInputLabel(previous) ? previous : undefined;
}

/** Leaves the caret where the label was. */
function removeLabel(controller: EngineController, label: Inline): void {
  // The commands belong together: normalizing between them could merge or remove the empty text
  // before the caret is in it.
  controller.withoutNormalizing(() => {
    const { document } = controller.value;
    const parent = document.assertParent(label.key);
    const next = document.getNextSibling(label.key);
    // The caret needs a text behind the label. If the next sibling isn't one, an empty text goes
    // in at the label's index plus one.
    const text = next instanceof Text ? next : Text.create();
    if (text !== next) {
      const index = parent.nodes.findIndex(({ key }) => key === label.key) + 1;
      controller.command(Commands.insertNodeByKey, parent.key, index, text);
    }
    const caret = new TextPoint({ key: text.key, offset: 0 });
    // The caret moves before the label is removed, so that it doesn't point into a node that is
    // gone.
    controller.command(Commands.select, Selection.at(caret));
    controller.command(Commands.removeNodeByKey, label.key);
  });
}

/** Both delete keys remove an empty label at the caret, not what stands beside it. */
function removeEmptyLabel(controller: EngineController): boolean {
  const label = getLabelAtCaret(controller);
  // Without a label the optional access gives undefined, so one comparison rules out both a
  // missing label and one with text.
  if (label?.text !== '' || controller.value.selection.isExpanded) return false;
  removeLabel(controller, label);
  return true;
}

function shortenLabelBeforeCaret(controller: EngineController): boolean {
  const label = getLabelBeforeCaret(controller);
  if (!label) return false;
  // A label with one character goes as a whole. From "abc" only the "c" is deleted, and the caret
  // then stays inside the label.
  if (isOneCharacter(label.text)) {
    removeLabel(controller, label);
  } else {
    controller.command(Commands.moveToEndOfNode, label).command(Commands.deleteCharBackward);
  }
  return true;
}

function deleteLabelText(key: string, controller: EngineController): boolean {
  if (key !== 'Backspace' && key !== 'Delete') return false;
  // Delete works forward, so a label before the caret concerns Backspace only.
  return (
    removeEmptyLabel(controller) || (key === 'Backspace' && shortenLabelBeforeCaret(controller))
  );
}

/** The place on the other side of a label's border, which the caret would otherwise skip. */
function crossBorder({ value }: EngineController, isForward: boolean): TextPoint | undefined {
  const { selection, document, startText } = value;
  const { anchor } = selection;
  if (selection.isExpanded || !startText || !anchor.isTextPoint) return undefined;
  // The caret must be at the edge it is moving towards: in "for" that is offset 3 forward and 0
  // backward. Elsewhere the usual movement does.
  if (anchor.offset !== (isForward ? startText.text.length : 0)) return undefined;
  const text = isForward
    ? document.getNextText(startText.key)
    : document.getPreviousText(startText.key);
  const isLabel = ({ key }: Text) => InputLabel.isInputLabel(document.getClosestInline(key));
  // There is a border only if exactly one of the two texts is in a label.
  if (!text || isLabel(text) === isLabel(startText)) return undefined;
  // Going back from the start of " now" into a label with "abc" gives offset 3, and into an empty
  // one offset 0.
  return new TextPoint({ key: text.key, offset: isForward ? 0 : text.text.length });
}

/** Backspace behind a label shortens it, and the arrow keys lead into empty labels, too. */
export const createOnKeyDown = (): Hooks['onKeyDown'] => (event, controller, next) => {
  // Combinations such as Control and Backspace skip the deletion here and keep their usual
  // meaning.
  const hasModifier = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
  if (!hasModifier && deleteLabelText(event.key, controller)) {
    event.preventDefault();
    return controller;
  }
  const isForward = hotkeys.isMoveForward(event);
  const place =
    isForward || hotkeys.isMoveBackward(event) ? crossBorder(controller, isForward) : undefined;
  if (!place) return next();
  // Keeps the browser from moving the caret a second time, on top of the selection set here.
  event.preventDefault();
  return controller.command(Commands.select, Selection.at(place));
};

/** Unlike in a link, the caret may stay at the inner edges of a label. */
export const labelQueries = {
  // Both queries answer true or undefined, not false, so they claim nothing about other nodes.
  isInlineBlock: (_: unknown, node: unknown) => InputLabel.isInputLabel(node) || undefined,
  disableCorrectPointAtInnerEdge: (controller: EngineController, point: TextPoint) =>
    InputLabel.isInputLabel(controller.value.document.getClosestInline(point.key)) || undefined,
};
