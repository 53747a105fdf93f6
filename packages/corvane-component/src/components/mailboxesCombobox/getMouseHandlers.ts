import type { MailBoxDisplayItem } from 'corvane-utils';
import type { MouseEvent } from 'react';
import { startSymbol } from './comboboxState.ts';
import { type ComboboxField, getTagKey } from './useComboboxField.ts';

/** Presses and clicks on tags, beside them, and before the first one. */
export function getMouseHandlers(
  field: ComboboxField,
  {
    startMarking,
    onClick,
  }: {
    startMarking: (event: MouseEvent) => void;
    onClick?: (mailbox: MailBoxDisplayItem) => void;
  },
) {
  const onMouseDown = (event: MouseEvent) => {
    const place = findPlace(event.target);
    if (event.defaultPrevented || event.button !== 0 || place === 'control') return;
    const key = getTagKey(event.target);
    if (place === 'edit') {
      // With the focus still in the edit input, nothing moves away before the click.
      event.preventDefault();
    } else if (key !== undefined) {
      // Now and not at the click: a drag takes the selection along.
      if (!isToggling(event) && !field.selection.has(key)) field.select([key]);
    } else {
      const isInText = event.target instanceof HTMLInputElement && event.target.value !== '';
      field.select([]);
      if (!isInText) startMarking(event);
      if (place !== 'free') return;
      // The focus goes to the edit input, so that the next key finds the tags that get marked.
      event.preventDefault();
      field.input.current?.focus();
    }
  };

  const handleClick = (event: MouseEvent) => {
    const place = findPlace(event.target);
    if (event.defaultPrevented || place === 'control') return;
    // A label around the field would pass the click on to another control.
    event.preventDefault();
    const key = getTagKey(event.target);
    if (place === 'insertion') {
      field.actAndType({ type: 'Insert', cursorEmail: startSymbol });
    } else if (place === 'free' && field.selection.size === 0) {
      field.endEdit();
    } else if (place === 'edit') {
      event.stopPropagation();
      field.editTag(key);
    } else if (key !== undefined && isToggling(event)) {
      event.stopPropagation();
      const others = [...field.selection].filter((other) => other !== key);
      field.select(field.selection.has(key) ? others : [...others, key]);
    } else if (key !== undefined) {
      field.select([key]);
      field.act({ type: 'Focus', targetEmail: key });
      const mailbox = field.mailboxes.find(({ addr }) => addr === key);
      if (mailbox) onClick?.(mailbox);
    }
  };

  return { onMouseDown, onClick: handleClick };
}

const isToggling = ({ ctrlKey, metaKey }: MouseEvent) => ctrlKey || metaKey;

function findPlace(target: EventTarget) {
  if (!(target instanceof Element)) return 'free';
  if (target.closest('button')) return 'control';
  if (target.closest('[data-edit]')) return 'edit';
  if (target.closest('[data-insertion-area]')) return 'insertion';
  if (target.closest('[data-mailbox]')) return 'tag';
  return target instanceof HTMLInputElement ? 'input' : 'free';
}
