const wheelLineHeight = 16;

const axes = {
  y: { overflow: 'overflowY', position: 'scrollTop', size: 'scrollHeight', view: 'clientHeight' },
  x: { overflow: 'overflowX', position: 'scrollLeft', size: 'scrollWidth', view: 'clientWidth' },
} as const;

/** Hands a wheel turn over the tool's overlays on to whatever scrolls beneath them. */
export function forwardWheel(
  event: WheelEvent,
  table: Element,
  root: Element,
  frame: Element,
): void {
  if (event.ctrlKey) return;
  // Some platforms report Shift with the wheel as a vertical delta, others swap it already.
  const isSwapped = event.shiftKey && event.deltaX === 0;
  const deltas = isSwapped ? { x: event.deltaY, y: 0 } : { x: event.deltaX, y: event.deltaY };

  const ancestors: Element[] = [];
  for (let node = table.parentElement; node; node = node.parentElement) {
    if (node === root) node = frame.parentElement;
    if (!node) break;
    ancestors.push(node);
  }
  const viewports = new Set([root.ownerDocument.scrollingElement, document.scrollingElement]);

  function scrollAlong(name: 'x' | 'y'): boolean {
    if (deltas[name] === 0) return false;
    const { overflow, position, size, view } = axes[name];
    // Right-to-left positions may be negative, so only a change shows that there was room.
    const moves = (node: Element | null) => {
      if (!node) return false;
      const before = node[position];
      node[position] += deltas[name] * ([1, wheelLineHeight, node[view]][event.deltaMode] ?? 1);
      return node[position] !== before;
    };
    const scrolls = (node: Element) =>
      /^(?:auto|scroll)$/.test(getComputedStyle(node)[overflow]) && node[size] > node[view];
    return ancestors.some((node) => scrolls(node) && moves(node)) || [...viewports].some(moves);
  }

  if ([scrollAlong('y'), scrollAlong('x')].includes(true)) event.preventDefault();
}
