/** Mentions and other controls in the text never take the focus from it: what is typed next would be lost. */
export function keepFocusInBody(body: HTMLElement): void {
  body.addEventListener('focusin', ({ target }) => {
    if (target !== body) body.focus({ preventScroll: true });
  });
}
