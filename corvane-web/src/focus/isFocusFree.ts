/**
 * Whether a list or field may take the focus without taking it from the user: nothing has it, or only
 * the tab, which holds it until its view has loaded.
 */
export function isFocusFree(): boolean {
  const { activeElement, body } = document;
  return activeElement === body || activeElement?.getAttribute('role') === 'tabpanel';
}
