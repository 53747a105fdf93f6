import { focusContainer } from 'corvane-component';

/** For a window above the tabs that closes while its opener is in a hidden tab, or gone. */
export function focusShownTab(): void {
  const tab = document.querySelector('[role="tab"][aria-selected="true"]');
  focusContainer(document.getElementById(tab?.getAttribute('aria-controls') ?? ''));
}
