/*
 * Shows a hint over the empty body while the session's observable asks for it. It ignores the
 * pointer, so clicks reach what lies beneath.
 */
import { useObservable } from 'corvane-component';
import type { ReadonlyObservable } from 'corvane-utils';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';

const Place = styled.div`
  position: absolute;
  inset: 12px 16px auto;
  color: ${({ theme }) => theme.colorTextTertiary};
  line-height: 1.5;
  pointer-events: none;
`;

/** Stands on the body's first line. */
export function BodyPlaceholder({
  session,
  text,
  fontSize,
  children,
}: {
  session: { showsPlaceholder: ReadonlyObservable<boolean> };
  text?: string;
  fontSize?: string;
  children?: ReactNode;
}) {
  // Has to stay above the early return, since hooks must run in the same order on each render.
  const isShown = useObservable(session.showsPlaceholder);
  if (!isShown || !text) return null;
  return (
    <Place aria-hidden style={{ fontSize }}>
      {text}&ensp;{children}
    </Place>
  );
}
