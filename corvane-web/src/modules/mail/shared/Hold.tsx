import { memo, type ReactNode } from 'react';

/** Keeps its last content for as long as `isHeld`. */
export const Hold = memo(
  ({ children }: { isHeld: boolean; children: ReactNode }) => children,
  (_previous, next) => next.isHeld,
);
