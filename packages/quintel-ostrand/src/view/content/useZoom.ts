import { useLayoutEffect, useState } from 'react';
import { useWindowEvent } from './useWindowEvent.ts';

/** How much larger than usual an element of 100 pixels is shown; nothing while it isn't. */
export const measureZoom = (zoomer: HTMLElement | null | undefined): number | undefined =>
  zoomer?.offsetWidth
    ? Math.round((zoomer.getBoundingClientRect().width / zoomer.offsetWidth) * 1000) / 1000
    : undefined;

/** How much larger than usual a host shows the editor, by a transformation of its own. */
export function useZoom(zoomer: { readonly current: HTMLElement | null }): number {
  const [zoom, setZoom] = useState(1);
  const [measure] = useState(() => () => {
    const factor = measureZoom(zoomer.current);
    if (factor) setZoom(factor);
  });
  useLayoutEffect(measure, [measure]);
  useWindowEvent('resize', measure);
  return zoom;
}
