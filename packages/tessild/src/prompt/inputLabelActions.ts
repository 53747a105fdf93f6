import type { Action, EngineController } from 'quintel-ostrand/engine';
import { Commands, type Node, Text } from 'quintel-ostrand/model';
import { InputLabel } from './InputLabel.ts';

export const CHANGE_INPUT_LABEL_TEXT = 'inputLabel:changeText';
export const FOCUS_TO_INPUT_LABEL = 'inputLabel:focus';

export const createChangeTextAction = (text: string): Action<{ text: string }> => ({
  type: CHANGE_INPUT_LABEL_TEXT,
  payload: { text },
});

export const createFocusAction = (node: Node): Action<{ node: Node }> => ({
  type: FOCUS_TO_INPUT_LABEL,
  payload: { node },
});

/** The CSS name of a label's element, beside which its items are shown. */
export const getAnchorName = (labelKey: string) => `--input-label-${labelKey.replace(/\W/g, '')}`;

/** The label in which the selection starts. */
export function getLabelAtCaret({ value }: EngineController) {
  const { anchorInline } = value;
  return InputLabel.isInputLabel(anchorInline) ? anchorInline : undefined;
}

/** Puts a text into the label at the caret. */
export function changeInputLabelText(
  text: string | undefined,
  controller: EngineController,
): EngineController {
  const label = getLabelAtCaret(controller);
  if (!text || !label || controller.value.selection.isExpanded) return controller;
  const child = label.getChild(0);
  if (!(child instanceof Text)) return controller;
  return controller
    .command(Commands.setTextByKey, child.key, text)
    .command(Commands.moveToEndOfNode, controller.value.document.assertNode(child.key));
}

/** Puts the caret at the start of a label. */
export function focusToInputLabel(
  node: Node | undefined,
  controller: EngineController,
): EngineController {
  if (!InputLabel.isInputLabel(node) || controller.value.selection.isExpanded) return controller;
  return controller
    .command(Commands.moveAnchorToStartOfNode, node)
    .command(Commands.moveFocusToStartOfNode, node);
}
