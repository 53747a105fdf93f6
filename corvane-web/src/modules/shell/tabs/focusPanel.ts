/** Only now can it have the focus: otherwise each click beside a control would move it there. */
export function focusPanel(panel: HTMLElement | null) {
  if (!panel) return;
  panel.tabIndex = -1;
  panel.addEventListener('blur', () => panel.removeAttribute('tabindex'), { once: true });
  panel.focus({ preventScroll: true });
}

/** For a window above the tabs that closes while its opener is in a hidden tab, or gone. */
export function focusShownPanel() {
  const tab = document.querySelector('[role="tab"][aria-selected="true"]');
  focusPanel(document.getElementById(tab?.getAttribute('aria-controls') ?? ''));
}
