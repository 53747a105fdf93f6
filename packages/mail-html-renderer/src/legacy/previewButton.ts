/*
 * Puts a button beside each scaled table, in the block that holds the wrap, so that the button is
 * not scaled along. A call first drops the buttons whose block has no scaled child and then adds
 * the missing ones, so it can be repeated after each scaling.
 */
import { scaledAttribute } from './scaling/fixWidths.ts';

export const previewButtonClass = 'zuv_scale_preview';

/** Gives each table that was scaled down a button, which shows on hover and focus. */
export function addPreviewButtons(
  body: HTMLElement,
  label: string,
  onClick: (table: HTMLElement, button: HTMLElement) => void,
): void {
  for (const button of body.querySelectorAll(`.${previewButtonClass}`)) {
    if (!button.parentElement?.querySelector(`:scope > [${scaledAttribute}]`)) button.remove();
  }
  for (const wrap of body.querySelectorAll<HTMLElement>(`table[${scaledAttribute}]`)) {
    // The wrap is itself a table; the first one inside it is the mail's own.
    const table = wrap.querySelector('table');
    const holder = wrap.parentElement;
    if (!table || !holder || holder.querySelector(`:scope > .${previewButtonClass}`)) continue;
    const button = body.ownerDocument.createElement('button');
    Object.assign(button, { type: 'button', className: previewButtonClass, textContent: label });
    button.addEventListener('click', (event) => {
      event.stopPropagation();
      onClick(table, button);
    });
    // The absolutely positioned button takes its place from this block.
    holder.style.position = 'relative';
    holder.append(button);
  }
}
