import { focusContainer } from 'corvane-component';

/** How the panel of each tab takes back the focus that it had last. */
const focusReturns = new WeakMap<Element, () => void>();

export function setFocusReturn(panel: Element, returnFocus: () => void): void {
  focusReturns.set(panel, returnFocus);
}

/**
 * For a click on its tab, after which the user goes on where they were, and for a window above the tabs
 * that closes while its opener is in a hidden tab, or gone.
 */
export function focusShownTab(): void {
  const tab = document.querySelector('[role="tab"][aria-selected="true"]');
  const panel = document.getElementById(tab?.getAttribute('aria-controls') ?? '');
  const returnFocus = panel && focusReturns.get(panel);
  if (returnFocus) returnFocus();
  else focusContainer(panel);
}
