/*
 * Builds a whole new body with a message and its buttons, and swaps it in only once it is
 * finished. Retry reloads the document this runs in, so a frame reloads itself alone. Close
 * appears only when a window is passed in.
 */
import type { PageLabels } from '../../hostTypes.ts';
import type { PageGlobals } from './pageGlobals.ts';

/**
 * Takes the place of the browser's own page about a web page that did not load. Runs in the page, as
 * text.
 */
export function showLoadFailure(
  labels: PageLabels,
  /** Absent in a frame, which the page around it may close. */
  window: { title: string; close: () => void } | undefined,
): void {
  const { document, location } = globalThis as unknown as PageGlobals;
  const body = document.createElement('body');
  body.setAttribute('role', 'alert');
  body.style.cssText = `display: flex; flex-direction: column; align-items: center; gap: 20px;
    justify-content: center; box-sizing: border-box; min-height: 100vh; margin: 0; padding: 24px;
    font: 14px/22px 'Inter Variable', system-ui, sans-serif; text-align: center;
    color-scheme: light dark; color: light-dark(#1b1f26, #e8eaed);
    background: light-dark(#fff, #1f2126)`;
  const message = document.createElement('div');
  message.style.cssText = 'max-width: 440px; text-wrap: balance';
  message.textContent = labels.loadFailed;
  const buttons = document.createElement('div');
  buttons.style.cssText = 'display: flex; gap: 8px';

  function addButton(label: string, colors: string, run: () => void): void {
    const button = document.createElement('button');
    button.style.cssText = `height: 32px; padding: 0 16px; font: inherit; border-radius: 6px;
      ${colors}`;
    button.textContent = label;
    button.addEventListener('click', run);
    buttons.append(button);
  }
  addButton(labels.retry, 'color: #fff; background: #4361d8; border: 0', () => location.reload());
  // The parameter hides the global `window`, so in a frame this is undefined, not the frame's own
  // window.
  if (window) {
    const colors = 'color: inherit; background: none; border: 1px solid #8886';
    addButton(labels.close, colors, window.close);
  }
  body.append(message);
  body.append(buttons);
  // The old page's style sheets in the head would otherwise apply to the new body too.
  document.querySelector('head')?.replaceChildren();
  document.querySelector('body')?.replaceWith(body);
  // Comes after the head is emptied, because setting a title puts an element there that would be
  // removed again.
  document.title = window?.title ?? '';
}
