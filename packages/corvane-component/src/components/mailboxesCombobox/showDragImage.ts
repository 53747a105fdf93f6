/*
 * Builds a temporary box of chips outside the viewport, one per mailbox in the colours of a
 * selected tag, and hands it to the drag as its picture. It has to be called while dragstart is
 * being handled, since setDragImage does nothing later.
 */
import type { MailBoxDisplayItem } from 'corvane-utils';
import type { DefaultTheme } from 'styled-components';

/** Sets the drag image to the mailboxes that it carries. */
export function showDragImage(
  transfer: DataTransfer,
  mailboxes: readonly MailBoxDisplayItem[],
  theme: DefaultTheme,
) {
  const image = document.createElement('div');
  Object.assign(image.style, {
    position: 'fixed',
    top: '-9999px',
    left: '-9999px',
    zIndex: '-10',
    display: 'flex',
    flexWrap: 'wrap',
    gap: '6px 12px',
    maxWidth: '30vw',
    pointerEvents: 'none',
  } satisfies Partial<CSSStyleDeclaration>);
  for (const { addr, name } of mailboxes) {
    const chip = document.createElement('div');
    // Set as text, so a name with angle brackets shows as it is.
    chip.textContent = name || addr;
    Object.assign(chip.style, {
      boxSizing: 'border-box',
      maxWidth: '160px',
      height: '24px',
      padding: '0 6px',
      overflow: 'hidden',
      borderRadius: '4px',
      background: theme.colorBackgroundTagActivePrimary,
      color: theme.colorTagActivePrimary,
      lineHeight: '24px',
      textOverflow: 'ellipsis',
      whiteSpace: 'nowrap',
    } satisfies Partial<CSSStyleDeclaration>);
    image.append(chip);
  }
  // The picture is drawn from a rendered element, so the box must be in the page first.
  document.body.append(image);
  transfer.setDragImage(image, 0, 0);
  // The browser takes the picture once this event is over.
  setTimeout(() => image.remove());
}
