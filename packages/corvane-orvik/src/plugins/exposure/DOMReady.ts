/** Runs the callback once the document can be read: at once if it has loaded. */
export function DOMReady(callback: () => void): void {
  if (document.readyState === 'complete') {
    callback();
    return;
  }
  const listening = new AbortController();
  const { signal } = listening;
  function finish(): void {
    listening.abort();
    callback();
  }
  document.addEventListener('DOMContentLoaded', finish, { signal });
  addEventListener('load', finish, { signal });
}
