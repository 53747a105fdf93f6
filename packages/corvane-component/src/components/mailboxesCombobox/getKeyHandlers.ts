/*
 * Turns key presses into moves, selections, edits and deletions of tags. The capture handler runs
 * first and claims a deletion while tags are selected, before the edit input can act on it; the
 * bubbling handler deals with the rest. Positions count the visible tags only, and the place
 * behind the last one stands for the edit input.
 */
import type { KeyboardEvent } from 'react';
import { getInputPlace } from './getInputPlace.ts';
import type { ComboboxField } from './useComboboxField.ts';

/** The keys of the recipient field; text belongs to its edit input. */
export function getKeyHandlers(field: ComboboxField, copy: () => void) {
  const { visible, selection, editState } = field;
  const keys = visible.map(({ addr }) => addr);

  const goTo = (place: number, isExtending: boolean) => {
    const key = keys[place];
    // Past the last tag there is only the input; End gets here on purpose, with keys.length as its
    // goal.
    if (key === undefined) {
      field.select([]);
      field.input.current?.focus();
      return;
    }
    // The first selected address is the fixed end of a range, because the selection keeps its
    // order.
    const [anchor = editState.focusedEmail ?? key] = selection;
    const start = isExtending ? keys.indexOf(anchor) : place;
    const range = keys.slice(Math.min(start, place), Math.max(start, place) + 1);
    // With tags A to D and anchor C, extending to B slices [B, C] and reverses it to [C, B], so C
    // stays first and the next step still starts from it.
    field.select(start > place ? range.reverse() : range);
    field.act({ type: 'Focus', targetEmail: key });
  };

  /** Goes from a tag, or from the edit input, to the tags beside it. */
  const move = (event: KeyboardEvent, tag: string | undefined) => {
    const isOnTag = tag !== undefined;
    // The input stands between tags: with two tags before it, left goes to index 1 and right to
    // index 2, the tag just behind it.
    const place = isOnTag ? keys.indexOf(tag) : getInputPlace(visible, editState.editInfo);
    const goals: Partial<Record<string, number>> = {
      ArrowLeft: place - 1,
      ArrowRight: isOnTag ? place + 1 : place,
      Home: 0,
      End: keys.length,
    };
    const goal = goals[event.key];
    if (goal === undefined || goal < 0) return;
    take(event);
    goTo(goal, event.shiftKey);
  };

  const onKeyDownCapture = (event: KeyboardEvent) => {
    // Keys that belong to an input method's composition must not delete or move anything.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Tab') field.select([]);
    if (isDeletion(event) && selection.size > 0) {
      take(event);
      field.deleteSelected();
    }
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const { target } = event;
    const isInInput = target instanceof HTMLInputElement;
    const isInputEmpty = field.input.current?.getInputValue() === '';
    const command = event.ctrlKey || event.metaKey ? event.key.toLowerCase() : undefined;
    const tag = target instanceof HTMLElement ? target.dataset.mailbox : undefined;

    if (command === 'a' && isInputEmpty) {
      take(event);
      // A collapsed field hides tags that are about to be selected, so they are shown first.
      field.expandAll();
      field.select(field.mailboxes.map(({ addr }) => addr));
    } else if ((command === 'c' || command === 'x') && !isInInput && selection.size > 0) {
      take(event);
      copy();
      // Copying reads the selection, so it has to come before the deletion that empties it.
      if (command === 'x') field.deleteSelected();
    } else if (tag !== undefined && isDeletion(event) && !field.disabled) {
      take(event);
      field.actAndType({ type: 'DeleteFocused' });
    } else if (tag !== undefined && !command && ['Enter', 'F2'].includes(event.key)) {
      take(event);
      field.editTag(tag);
    } else if (tag !== undefined && /^[^ ]$/u.test(event.key) && !command && !event.altKey) {
      // Tab leads to the tags first. The browser then writes the letter into the input.
      field.input.current?.focus();
    } else if (command === undefined) {
      // With text in the input, or a tag open in it, the arrows, Home and End keep moving the
      // caret.
      const canLeaveInput = isInInput && isInputEmpty && !editState.editInfo.editedMailbox;
      if (tag !== undefined || canLeaveInput) move(event, tag);
    }
  };

  return { onKeyDownCapture, onKeyDown };
}

const isDeletion = ({ key }: KeyboardEvent) => key === 'Backspace' || key === 'Delete';

function take(event: KeyboardEvent) {
  event.preventDefault();
  event.stopPropagation();
}
