/** Waits until an element matches the selector; absent once the signal aborts. */
export function waitForElementToBeInDocument(
  selector: string,
  signal: AbortSignal,
): Promise<Element | undefined> {
  const present = document.querySelector(selector);
  // An element that is already there wins even over an aborted signal. A signal aborted earlier
  // fires no further event, so waiting on it could last forever.
  if (present || signal.aborted) return Promise.resolve(present ?? undefined);

  return new Promise((resolve) => {
    // Whichever comes first, match or abort, takes down both the observer and the listener.
    const finish = (element?: Element) => {
      observer.disconnect();
      signal.removeEventListener('abort', abort);
      resolve(element);
    };
    const abort = () => finish();
    const observer = new MutationObserver(() => {
      const element = document.querySelector(selector);
      if (element) finish(element);
    });
    observer.observe(document, { childList: true, subtree: true });
    signal.addEventListener('abort', abort);
  });
}
