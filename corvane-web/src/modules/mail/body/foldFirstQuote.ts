const buttonStyle = `display: block; margin: 12px 0; padding: 0 8px; border: 0; border-radius: 4px;
  background: #e9ebef; color: #4b5260; font: 700 14px/20px system-ui, sans-serif; cursor: pointer`;

/** Hides the first quote of a body behind a button. */
export function foldFirstQuote(root: HTMLElement, expandLabel: string): void {
  const quote = root.querySelector('blockquote');
  if (!quote) return;
  const { style } = quote;
  const ownDisplay = [style.display, style.getPropertyPriority('display')] as const;
  style.setProperty('display', 'none', 'important');

  const button = root.ownerDocument.createElement('button');
  Object.assign(button, { type: 'button', title: expandLabel, textContent: '···' });
  button.setAttribute('aria-label', expandLabel);
  button.style.cssText = buttonStyle;
  button.addEventListener('click', (event) => {
    event.stopPropagation();
    style.setProperty('display', ...ownDisplay);
    button.remove();
  });
  quote.before(button);
}
