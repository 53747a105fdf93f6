import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';

export interface AutoScrollHandle {
  scrollToBottom(): void;
}

/** How far from the end a reader counts as following the text. */
const followDistancePx = 80;

/** Keeps the end of a growing text in view, unless the reader has scrolled up. */
export function AutoScrollContainer({
  ref,
  label,
  style,
  children,
}: {
  ref?: Ref<AutoScrollHandle>;
  label: string;
  style?: CSSProperties;
  children: ReactNode;
}) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);

  useImperativeHandle(ref, () => ({ scrollToBottom: () => scrollToBottom(scroller.current) }), []);

  useLayoutEffect(() => {
    const { current: area } = scroller;
    const { current: text } = content;
    if (!area || !text) return;
    const follow = () => {
      if (area.scrollHeight > area.clientHeight) scrollToBottom(area);
    };
    follow();
    let height = text.offsetHeight;
    const observer = new ResizeObserver(() => {
      const distance = Math.abs(area.scrollHeight - (area.scrollTop + area.clientHeight));
      if (distance < followDistancePx && text.offsetHeight > height) follow();
      height = text.offsetHeight;
    });
    observer.observe(text);
    return () => observer.disconnect();
  }, []);

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: scrolls by keyboard.
    <section ref={scroller} aria-label={label} style={{ overflowY: 'auto', ...style }} tabIndex={0}>
      <div ref={content} style={{ display: 'flow-root' }}>
        {children}
      </div>
    </section>
  );
}

function scrollToBottom(area: HTMLElement | null): void {
  if (area) area.scrollTop = area.scrollHeight;
}
