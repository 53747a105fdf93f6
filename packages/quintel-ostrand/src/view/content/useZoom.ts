import { useLayoutEffect, useState } from 'react';
import { useWindowEvent } from './useWindowEvent.ts';

/** How much larger than usual a host shows the editor, by a transformation of its own. */
export function useZoom(zoomer: { readonly current: HTMLElement | null }): number {
  const [zoom, setZoom] = useState(1);
  const [measure] = useState(() => () => {
    const { current } = zoomer;
    if (!current?.offsetWidth) return;
    const factor = current.getBoundingClientRect().width / current.offsetWidth;
    setZoom(Math.round(factor * 1000) / 1000);
  });
  useLayoutEffect(measure, [measure]);
  useWindowEvent('resize', measure);
  return zoom;
}
