/**
 * Lets the browser check the spelling of a text that has been replaced. It does so only once by itself, and
 * then looks at what changes near the caret.
 */
export function recheckSpelling(text: HTMLElement): void {
  text.spellcheck = false;
  text.spellcheck = true;
}
