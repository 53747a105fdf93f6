/** Sets an attribute, `true` as "true", or removes it. */
export function setMark(
  element: Element | null | undefined,
  name: string,
  value: string | boolean,
) {
  if (!value) element?.removeAttribute(name);
  else if (element?.getAttribute(name) !== String(value))
    element?.setAttribute(name, String(value));
}

export const getItemRow = (item: Element | undefined) => item?.firstElementChild ?? undefined;

/** The row of an event. Popups are outside of it, although their React events bubble through it. */
export function findEventRow({ target }: { target: EventTarget | null }) {
  if (!(target instanceof Element)) return undefined;
  const row = target.closest('[data-navigation-row-wrapper="true"]');
  const occurrenceId = row?.parentElement?.dataset.occurrenceId;
  return row && occurrenceId !== undefined ? { row, occurrenceId } : undefined;
}

const SettleTimeMs = 1500;

/** Scrolls to a row while its tree and those above it load, until the user takes over. */
export function keepInView(tree: Element, getRow: () => Element | undefined): () => void {
  const observer = new ResizeObserver(() => getRow()?.scrollIntoView({ block: 'nearest' }));
  const sidebar = tree.closest('nav') ?? tree.parentElement;
  for (let part = tree; part.parentElement && part !== sidebar; part = part.parentElement) {
    for (const neighbour of part.parentElement.children) observer.observe(neighbour);
  }
  const listeners = new AbortController();
  const timer = setTimeout(stop, SettleTimeMs);
  function stop() {
    clearTimeout(timer);
    observer.disconnect();
    listeners.abort();
  }
  for (const type of ['pointerdown', 'wheel', 'keydown']) {
    window.addEventListener(type, stop, { signal: listeners.signal, capture: true, passive: true });
  }
  return stop;
}
