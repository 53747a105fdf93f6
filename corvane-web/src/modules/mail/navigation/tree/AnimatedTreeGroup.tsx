/*
 * Keeps a group of children mounted for as long as its closing slide lasts. One state says whether
 * the group is in the DOM, the other whether its grid row has its full height. Opening sets the
 * first and then the second; closing clears the second and then the first.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { styled } from 'styled-components';

export const TREE_GROUP_TRANSITION_MS = 150;

const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

const Frame = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  grid-template-rows: 0fr;
  transition: grid-template-rows ${TREE_GROUP_TRANSITION_MS}ms ease-out;

  &[data-tree-group-expanded='true'] {
    grid-template-rows: 1fr;
  }

  > div {
    min-height: 0;
    overflow: clip;
  }

  @media (prefers-reduced-motion: reduce) {
    transition: none;
  }
`;

/** A node's children: they slide open and closed, and are unmounted while closed. */
export function AnimatedTreeGroup({
  expanded,
  isOpenedByUser,
  children,
}: {
  expanded: boolean;
  /** Whether a change now is the user's own. Only those slide open. */
  isOpenedByUser: () => boolean;
  children: ReactNode;
}) {
  const [isRendered, setIsRendered] = useState(expanded);
  const [isOpen, setIsOpen] = useState(expanded);
  if (expanded && !isRendered) {
    setIsRendered(true);
    // A change that is not the user's starts at full height, so there is nothing to slide.
    setIsOpen(!isOpenedByUser());
  }
  if (!expanded && isOpen) setIsOpen(false);

  useEffect(() => {
    if (!isRendered || (expanded && isOpen)) return;
    if (expanded) {
      // The frame must exist with a height of 0fr before it changes to 1fr, or the transition has
      // no start value.
      const frame = requestAnimationFrame(() => setIsOpen(true));
      return () => cancelAnimationFrame(frame);
    }
    // A fallback for a transition that never reports its end. At 150 + 50 = 200 ms it normally
    // comes after the event; with reduced motion there is no transition to wait for.
    const delayMs = prefersReducedMotion() ? 0 : TREE_GROUP_TRANSITION_MS + 50;
    const timer = setTimeout(() => setIsRendered(false), delayMs);
    return () => clearTimeout(timer);
  }, [expanded, isRendered, isOpen]);

  if (!isRendered) return null;
  return (
    <Frame
      role="group"
      aria-hidden={expanded ? undefined : true}
      inert={!expanded}
      data-tree-child-group="true"
      data-tree-group-expanded={isOpen}
      onTransitionEnd={({ target, currentTarget, propertyName }) => {
        // The event bubbles, so without this check a nested group that finishes would unmount this
        // one.
        const isOwn = target === currentTarget && propertyName === 'grid-template-rows';
        if (isOwn && !expanded) setIsRendered(false);
      }}
    >
      <div>{children}</div>
    </Frame>
  );
}
