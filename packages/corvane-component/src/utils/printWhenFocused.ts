/**
 * Calls `print` once the user is in this window: the print dialog takes keys, also from a user who writes
 * in another one by now.
 */
export function printWhenFocused(print: () => void, signal: AbortSignal): void {
  // The dialog blocks rendering, so let the page paint first.
  const start = () => requestAnimationFrame(() => setTimeout(() => signal.aborted || print()));
  if (document.hasFocus()) start();
  else window.addEventListener('focus', start, { once: true, signal });
}
