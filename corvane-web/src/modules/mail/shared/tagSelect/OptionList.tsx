import { type PointerEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { readOptionsScrollMetrics } from './scrollMetrics.ts';

const Frame = styled.div`
  position: relative;
  flex: 1;
`;

const Viewport = styled.div`
  max-height: min(272px, 50vh);
  overflow-y: auto;
  overscroll-behavior: contain;
  scrollbar-width: none;
`;

const Thumb = styled.div`
  position: absolute;
  inset-inline-end: -6px;
  width: 5px;
  border-radius: 3px;
  background: ${({ theme }) => theme.colorTextDisabled};
  touch-action: none;
`;

/** Scrolls with a thumb in the panel's padding, so that the rows keep their full width. */
export function OptionList({ children }: { children: ReactNode }) {
  const viewport = useRef<HTMLDivElement>(null);
  const thumb = useRef<HTMLDivElement>(null);

  function placeThumb() {
    if (!viewport.current || !thumb.current) return;
    const { height, top } = readOptionsScrollMetrics(viewport.current);
    Object.assign(thumb.current.style, { height: `${height}px`, top: `${top}px` });
  }

  // A popup has no size yet when it first renders.
  useLayoutEffect(() => {
    const observer = new ResizeObserver(placeThumb);
    if (viewport.current) observer.observe(viewport.current);
    return () => observer.disconnect();
  });

  function drag(event: PointerEvent) {
    const list = viewport.current;
    if (!list || !event.currentTarget.hasPointerCapture(event.pointerId)) return;
    list.scrollTop += event.movementY * readOptionsScrollMetrics(list).ratio;
  }

  return (
    <Frame>
      <Viewport ref={viewport} onScroll={placeThumb}>
        {children}
      </Viewport>
      <Thumb
        ref={thumb}
        onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
        onPointerMove={drag}
      />
    </Frame>
  );
}
