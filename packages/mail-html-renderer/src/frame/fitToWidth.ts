import { paddedAttribute } from './bodyStyles.ts';

/**
 * Below this the text gets too small, and the mail scrolls sideways instead. A newsletter of 640
 * pixels still fits beside the list in a small window.
 */
export const minZoom = 0.55;

/**
 * Returns a function that shrinks a mail that is a little too wide for its frame, such as a
 * fixed-width newsletter in a narrow pane. The function returns the zoom.
 */
export function createFitToWidth({ documentElement: root, body }: Document): () => number {
  const isPadded = body.hasAttribute(paddedAttribute);
  const overflows = () => root.scrollWidth > root.clientWidth;
  let zoom = 1;
  let fitted: string | undefined;
  const readWidths = () => `${root.clientWidth}/${root.scrollWidth}`;

  return () => {
    if (fitted === readWidths()) return zoom;
    if (zoom !== 1) body.style.removeProperty('zoom');
    body.toggleAttribute(paddedAttribute, isPadded);
    if (overflows()) body.removeAttribute(paddedAttribute);
    const needed = Math.floor((root.clientWidth / root.scrollWidth) * 100) / 100;
    zoom = overflows() && needed >= minZoom ? needed : 1;
    if (zoom !== 1) body.style.setProperty('zoom', `${zoom}`);
    fitted = readWidths();
    return zoom;
  };
}
