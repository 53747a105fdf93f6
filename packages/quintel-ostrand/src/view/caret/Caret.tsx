import type { CaretPosition, EngineController } from '../../engine/index.ts';
import type { Selection } from '../../model/index.ts';
import { LocalCaret } from './LocalCaret.tsx';

export interface CaretProps {
  controller: EngineController;
  isRemote: boolean;
  isFocused: boolean;
  selection: Selection;
  color: string;
  position: CaretPosition;
}

/** Lets plug-ins render the caret, where one is to be seen at all. */
export function Caret({ controller, isRemote, isFocused, selection, color, position }: CaretProps) {
  const { readOnly, showCaret } = controller;
  const isShown =
    (isFocused && !readOnly) ||
    (isRemote && !isFocused && showCaret.onBlur) ||
    (isRemote && readOnly && showCaret.onReadOnly);
  if (selection.isExpanded || !isShown) return null;
  return isRemote
    ? controller.run('renderRemoteCaret', { selection, position })
    : controller.run('renderCaret', { position, color });
}

/** The caret that every editor has. A mention or picture shows none inside. */
export function renderCaret(
  { position, color }: { position: CaretPosition; color: string },
  controller: EngineController,
) {
  const { document, selection } = controller.value;
  if (document.hasVoidParent(selection.focus.key, controller)) return null;
  return (
    <LocalCaret position={position} color={color} controller={controller} selection={selection} />
  );
}
