import { type RefObject, useLayoutEffect, useState } from 'react';
import {
  edgeGap,
  getImageQuickToolbarPosition,
  getVisibleEditorRect,
} from './quickToolbarGeometry.ts';

const unmeasuredSize = { width: 176, height: 40 };

function measure(image: HTMLElement, area: HTMLElement, toolbar: HTMLElement | null) {
  if (!image.isConnected || !area.isConnected) return undefined;
  const imageRect = image.getBoundingClientRect();
  const areaRect = area.getBoundingClientRect();
  const visible = getVisibleEditorRect(area);
  const { scrollLeft, scrollTop } = area;
  const width = toolbar?.offsetWidth || unmeasuredSize.width;
  const height = toolbar?.offsetHeight || unmeasuredSize.height;

  const hasLayout = areaRect.width > 0 || areaRect.height > 0;
  const position = hasLayout
    ? visible &&
      getImageQuickToolbarPosition({
        image: imageRect,
        area: areaRect,
        visible,
        scrollLeft,
        scrollTop,
        width,
        height,
      })
    : { left: scrollLeft + width / 2 + edgeGap, top: scrollTop + edgeGap };
  const imageBox = {
    left: imageRect.left - areaRect.left + scrollLeft,
    top: imageRect.top - areaRect.top + scrollTop,
    width: imageRect.width,
    height: imageRect.height,
  };
  return position && { position, imageBox };
}

/** Follows the image through scrolling, resizing and loading. Undefined while it is out of sight. */
export function useQuickToolbarGeometry(
  image: HTMLElement,
  area: HTMLElement,
  toolbar: RefObject<HTMLElement | null>,
) {
  const [geometry, setGeometry] = useState<ReturnType<typeof measure>>();

  useLayoutEffect(() => {
    const refresh = () => setGeometry(measure(image, area, toolbar.current));
    const listening = new AbortController();
    const { signal } = listening;
    const observer = new ResizeObserver(refresh);
    observer.observe(image);
    observer.observe(area);
    image.addEventListener('load', refresh, { signal });
    // Scroll events don't bubble; capturing catches whichever container really scrolls.
    document.addEventListener('scroll', refresh, { signal, capture: true });
    window.addEventListener('resize', refresh, { signal });
    refresh();
    return () => {
      observer.disconnect();
      listening.abort();
    };
  }, [image, area, toolbar]);

  return geometry;
}
