const findControls = (row: Element) => [...row.querySelectorAll<HTMLElement>('button, input')];

/**
 * Notes where a control of a table is. The returned function finds the same control of the row that
 * has taken the place of a deleted one.
 */
export function noteTableControl(control: Element | undefined): () => HTMLElement | undefined {
  const row = control?.closest('tr');
  const body = row?.parentElement;
  if (!control || !row || !body) return () => undefined;
  const rowIndex = [...body.children].indexOf(row);
  const controls: Element[] = findControls(row);
  const position = controls.indexOf(control);
  return () => {
    const successor = body.children[rowIndex] ?? body.lastElementChild;
    return successor ? findControls(successor)[position] : undefined;
  };
}
