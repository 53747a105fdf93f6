/** Calls back after each navigation within the page. There is no way to stop it. */
export function onHistoryChange(callback: (event?: PopStateEvent) => void): void {
  addEventListener('popstate', callback);
  const { pushState, replaceState } = history;
  history.pushState = function push(...args) {
    pushState.apply(this, args);
    callback();
  };
  history.replaceState = function replace(...args) {
    const wasEmpty = this.state === null;
    replaceState.apply(this, args);
    const [state, , url] = args;
    // A router starts with numbering the entry that it finds.
    if (!(wasEmpty && state?.idx === 0 && url === undefined)) callback();
  };
}
