const minThumbHeight = 24;

interface Viewport {
  clientHeight: number;
  scrollHeight: number;
  scrollTop: number;
}

/** The scroll thumb's size and place. `ratio` is how far the list scrolls per pixel of dragging. */
export function readOptionsScrollMetrics({ clientHeight, scrollHeight, scrollTop }: Viewport) {
  const maxScroll = Math.max(0, scrollHeight - clientHeight);
  const height =
    clientHeight > 0 && maxScroll > 0
      ? Math.min(clientHeight, Math.max(minThumbHeight, clientHeight ** 2 / scrollHeight))
      : 0;
  const ratio = height > 0 && clientHeight > height ? maxScroll / (clientHeight - height) : 0;
  const top = ratio === 0 ? 0 : Math.min(Math.max(scrollTop, 0), maxScroll) / ratio;
  return { height, top, ratio, maxScroll };
}
