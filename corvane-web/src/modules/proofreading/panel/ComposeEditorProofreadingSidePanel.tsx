import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useLatest } from '#web/hooks/useLatest.ts';

/** The end of a transition is lost if the panel is hidden meanwhile. */
const EXIT_FALLBACK_TIMEOUT_MS = 400;

const Frame = styled.div`
  position: relative;
  flex: 0 0 0;
  min-width: 0;
  overflow: hidden;
  pointer-events: none;

  &[data-expanded='true'] {
    flex-basis: min(300px, 45%);
  }

  &[data-open='true'] {
    pointer-events: auto;
  }

  @media (prefers-reduced-motion: no-preference) {
    transition: flex-basis 200ms ease-out;
  }
`;

const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Slides its content in from the right, and renders nothing while it is closed. */
export function ComposeEditorProofreadingSidePanel({
  open,
  children,
}: {
  open: boolean;
  children: ReactNode;
}) {
  const frame = useRef<HTMLDivElement>(null);
  const [mounted, setMounted] = useState(open);
  const [expanded, setExpanded] = useState(false);
  const isExpanded = useLatest(expanded);

  useLayoutEffect(() => {
    if (open) {
      setMounted(true);
      if (prefersReducedMotion()) setExpanded(true);
    } else {
      if (!isExpanded.current || prefersReducedMotion()) setMounted(false);
      setExpanded(false);
    }
  }, [open]);

  useEffect(() => {
    if (open && mounted && !expanded) {
      const frameId = requestAnimationFrame(() => setExpanded(true));
      return () => cancelAnimationFrame(frameId);
    }
    if (!open && mounted) {
      const timer = setTimeout(() => setMounted(false), EXIT_FALLBACK_TIMEOUT_MS);
      return () => clearTimeout(timer);
    }
    return undefined;
  }, [open, mounted, expanded]);

  if (!mounted) return null;
  return (
    <Frame
      ref={frame}
      data-open={open}
      data-expanded={expanded}
      inert={!open}
      onTransitionEnd={({ target, propertyName }) => {
        if (!open && target === frame.current && propertyName === 'flex-basis') setMounted(false);
      }}
    >
      {children}
    </Frame>
  );
}
