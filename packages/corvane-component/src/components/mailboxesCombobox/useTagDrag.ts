/*
 * Runs a drag of tags through the browser's drag events: the start writes the mailboxes into the
 * transfer, dragging over tracks the tag after which they would land, and the drop inserts them.
 * The source field deletes its tags only in `onDragEnd`, which the browser fires after the drop.
 * Both ends share just the transfer's data, so the fields needn't know each other.
 */
import { type DragEvent, useRef, useState } from 'react';
import { useTheme } from 'styled-components';
import { dragDataType, parseDragPayload, writeDragPayload } from './dragPayload.ts';
import { showDragImage } from './showDragImage.ts';
import { type ComboboxField, getTagKey } from './useComboboxField.ts';

/** Moves tags within a field and from one field to another. */
export function useTagDrag(field: ComboboxField) {
  const theme = useTheme();
  const [dropPlace, setDropPlace] = useState<string>();
  // Doubles as the order to delete: a drop in this same field clears it, and `onDragEnd` then
  // finds nothing to remove.
  const draggedKeys = useRef<readonly string[]>(undefined);

  const onDragStart = (event: DragEvent) => {
    const key = getTagKey(event.target);
    if (key === undefined) return;
    // With a and b selected, dragging a takes both along, while dragging c takes c alone.
    const dragged = field.selection.has(key)
      ? field.selected()
      : field.mailboxes.filter(({ addr }) => addr === key);
    draggedKeys.current = dragged.map(({ addr }) => addr);
    event.dataTransfer.effectAllowed = 'move';
    event.dataTransfer.setData(dragDataType, writeDragPayload(dragged));
    showDragImage(event.dataTransfer, dragged, theme);
  };

  const onDragEnd = (event: DragEvent) => {
    const targets = draggedKeys.current;
    draggedKeys.current = undefined;
    // A cancelled or refused drag ends with the effect 'none', and the tags stay.
    if (targets && event.dataTransfer.dropEffect === 'move') field.act({ type: 'Delete', targets });
  };

  const isBefore = ({ target }: DragEvent) =>
    target instanceof Element && target.closest('[data-insertion-area]') !== null;

  const onDragOver = (event: DragEvent) => {
    // Browsers reveal only the types of the data before the drop, so the payload can't be checked
    // here.
    if (field.disabled || !event.dataTransfer.types.includes(dragDataType)) return;
    // Without this the browser refuses the drop, and `onDrop` never runs.
    event.preventDefault();
    event.dataTransfer.dropEffect = 'move';
    setDropPlace(
      isBefore(event) ? undefined : (findTagBefore(event) ?? field.visible.at(-1)?.addr),
    );
  };

  const onDragLeave = (event: DragEvent) => {
    const { currentTarget, relatedTarget } = event;
    // This event also fires when the pointer passes on to a child, which would make the mark
    // flicker.
    const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
    if (!isInside) setDropPlace(undefined);
  };

  const onDrop = (event: DragEvent) => {
    setDropPlace(undefined);
    const insertValues = parseDragPayload(event.dataTransfer.getData(dragDataType));
    if (field.disabled || insertValues.length === 0) return;
    event.preventDefault();
    // What was moved within the field must not be taken out of it at the end.
    draggedKeys.current = undefined;
    const isAtStart = isBefore(event);
    field.apply({
      type: 'InsertItem',
      insertValues,
      cursorEmail: isAtStart ? undefined : findTagBefore(event),
      insertPosition: isAtStart ? 'before' : 'after',
    });
    // What comes next is for them, be it a copy or a deletion.
    field.select(insertValues.map(({ addr }) => addr));
    field.input.current?.focus();
  };

  return { dropPlace, dragHandlers: { onDragStart, onDragEnd, onDragOver, onDragLeave, onDrop } };
}

/** The tag under the pointer or, in the gap between two, the left one. */
function findTagBefore({ target, clientX, clientY }: DragEvent): string | undefined {
  // With the pointer at x = 100 in a gap, the tag at x = 92 is looked up.
  const gap = 8;
  return getTagKey(target) ?? getTagKey(document.elementFromPoint(clientX - gap, clientY));
}
