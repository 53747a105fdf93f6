import { type FocusEvent, useEffect, useRef } from 'react';

const findControls = (row: Element) => [...row.querySelectorAll<HTMLElement>('button, input')];

/** Moves the focus from a deleted row to the same control of the row that takes its place. */
export function useFocusAfterDeletion() {
  const body = useRef<HTMLTableSectionElement>(null);
  const focused = useRef<{ control: HTMLElement; position: number; rowIndex: number }>(null);
  useEffect(() => {
    const isLost = document.activeElement === document.body;
    if (!focused.current || focused.current.control.isConnected || !isLost) return;
    const { position, rowIndex } = focused.current;
    const rows = [...(body.current?.rows ?? [])];
    const row = rows[rowIndex] ?? rows.at(-1);
    if (row) findControls(row)[position]?.focus();
  });
  return {
    ref: body,
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const row = target.closest('tr');
      if (!row) return;
      const position = findControls(row).indexOf(target);
      focused.current = { control: target, position, rowIndex: row.sectionRowIndex };
    },
  };
}
