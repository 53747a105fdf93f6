/*
 * Keeps the small state behind the item list of a label: which item is highlighted and for which
 * label the list was closed. Whether there is an offer is not stored but worked out from the
 * controller on request, so it follows caret, focus and text. Keys and picks change the state
 * through one function, which then calls the subscribers.
 */
import type { EngineController } from 'quintel-ostrand/engine';
import type { KeyboardEvent } from 'react';
import { InputLabel } from './InputLabel.ts';
import { createChangeTextAction, getLabelAtCaret } from './inputLabelActions.ts';

interface ChooserState {
  /** The index of the item that Enter takes; -1 for none. */
  highlighted: number;
  /** The key of the label for which the user has closed it. */
  closedFor: string | undefined;
}

const initialState: ChooserState = { highlighted: -1, closedFor: undefined };

/** Offers the items of the label at the caret. */
export function createItemChooser() {
  const listeners = new Set<() => void>();
  let state = initialState;

  // Puts a new object in place of the old one, so a subscriber can tell a change by comparing
  // references.
  function change(patch: Partial<ChooserState>): void {
    state = { ...state, ...patch };
    for (const listener of listeners) listener();
  }

  function getOffer(controller: EngineController) {
    const { isFocused, composing, selection } = controller.value;
    const label = getLabelAtCaret(controller);
    if (!label || !isFocused || composing !== '' || selection.isExpanded) return undefined;
    // With the items "formal" and "casual", an empty label and one reading "formal" get an offer;
    // one reading "form" does not.
    const items = InputLabel.getItems(label);
    // Whoever types something else has no use for them.
    const isChoice = items.length > 0 && (label.text === '' || items.includes(label.text));
    // One key is remembered, so closing the list for a second label lets the first one offer its
    // items again.
    return isChoice && state.closedFor !== label.key ? { label, items } : undefined;
  }

  function pick(item: string, controller: EngineController): void {
    // The label is read before the action changes the text. Its key then keeps the list shut,
    // since the new text equals an item and would otherwise count as an offer again.
    const label = getLabelAtCaret(controller);
    controller.run('onAction', createChangeTextAction(item));
    change({ highlighted: -1, closedFor: label?.key });
  }

  return {
    getState: () => state,
    getOffer,
    pick,
    highlight: (highlighted: number) => change({ highlighted }),
    reset: () => change(initialState),
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** Returns whether the key was meant for the items. */
    handleKey(event: KeyboardEvent, controller: EngineController): boolean {
      const offer = getOffer(controller);
      if (!offer || event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return false;
      const { items, label } = offer;
      const { highlighted } = state;
      const item = items[highlighted];
      // The highlight wraps round: with three items, -1 goes to 0 and 2 back to 0, while upwards
      // both -1 and 0 go to 2.
      if (event.key === 'ArrowDown') change({ highlighted: (highlighted + 1) % items.length });
      else if (event.key === 'ArrowUp') {
        change({ highlighted: highlighted > 0 ? highlighted - 1 : items.length - 1 });
      } else if (event.key === 'Escape') change({ highlighted: -1, closedFor: label.key });
      else if (event.key === 'Enter' && item !== undefined) pick(item, controller);
      else {
        // Enter with nothing highlighted closes the list but is not consumed, so the label's own
        // handler still gets it.
        if (event.key === 'Enter') change({ closedFor: label.key });
        return false;
      }
      return true;
    },
  };
}

export type ItemChooser = ReturnType<typeof createItemChooser>;
