/*
 * Applies selections to the value and stops the caret at voids. The handler checks each selection
 * it receives, skips one that changes nothing, and runs `select` when no trigger came along or
 * `userSelect` when one did. The void helpers look at what the caret faces; if that is a void, its
 * first text is selected through the same event, and the returned true tells the caller to drop
 * its own action.
 */
import isDeepEqual from 'fast-deep-equal';
import type { EngineController, Hooks } from '../../engine/index.ts';
import {
  Inline,
  Selection,
  SelectionError,
  SelectionTrigger,
  select,
  type Text,
  TextPoint,
  userSelect,
} from '../../model/index.ts';
import { OstrandSelectEvent } from './OstrandSelectEvent.ts';

export const onOstrandSelect: Hooks['onOstrandSelect'] = ({ detail }, controller) => {
  const { selection, trigger } = detail;
  const { document, selection: current } = controller.value;
  const isValid: boolean = Selection.isValidSelection(document, selection);
  if (!isValid) {
    const json = JSON.stringify(selection.toJSON({ preserveKeys: true }), null, 2);
    throw new SelectionError(`receive invalid selection: ${json}`);
  }
  // Equal data is not enough: points that differ in `viewKey` still make a new selection.
  const isSame =
    isDeepEqual(selection.data, current.data) &&
    selection.anchor.viewKey === current.anchor.viewKey &&
    selection.focus.viewKey === current.focus.viewKey;
  if (isSame) return controller;
  if (!trigger) return controller.command(select, selection);
  // Just these two triggers are written into the selection's data; with another one, the data goes
  // on as it came.
  const isKept =
    trigger === SelectionTrigger.Selecting || trigger === SelectionTrigger.MultipleClick;
  const data = isKept ? { ...selection.data, trigger } : selection.data;
  return controller.command(userSelect, selection.set('data', data));
};

/** Selects a mention or picture that a deletion or a move is about to reach. */
export function shoudStopInsideVoid(
  controller: EngineController,
  direction: typeof SelectionTrigger.MoveBackward | typeof SelectionTrigger.MoveForward,
): boolean {
  const text = findVoidText(controller, direction === SelectionTrigger.MoveBackward);
  if (!text) return false;
  const selection = Selection.at(new TextPoint({ key: text.key, offset: 0 }));
  const event = new OstrandSelectEvent({ selection, trigger: direction });
  controller.run('onOstrandSelect', event);
  return true;
}

function findVoidText(controller: EngineController, isBackward: boolean): Text | undefined {
  const { document, selection } = controller.value;
  const { anchor } = selection;
  const node = document.getNode(anchor.key);
  if (selection.isExpanded || !node) return undefined;
  const isVoid = (each: unknown) => Boolean(controller.query('isVoid', each));
  if (anchor.isEdgePoint) {
    // Going backward, the caret faces the node only from its 'after' edge; going forward, only
    // from 'before'.
    const isFacing = anchor.edge === (isBackward ? 'after' : 'before');
    return isFacing && isVoid(node) ? node.getFirstText() : undefined;
  }
  // Inside a text, a neighbour is in reach only at the end being approached: for 'abc', offset 0
  // going backward and 3 going forward.
  if (anchor.offset !== (isBackward ? 0 : node.text.length)) return undefined;
  const text = isBackward ? document.getPreviousText(node.key) : document.getNextText(node.key);
  const parent = text && document.getParent(text.key);
  // Only an inline void counts here. Beside a void block the result is undefined, so the caller's
  // own action goes ahead.
  return Inline.isInline(parent) && isVoid(parent) ? parent.getFirstText() : undefined;
}
