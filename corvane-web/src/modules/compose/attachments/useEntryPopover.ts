import { type ReactNode, useEffect, useState } from 'react';

const closeAnimationMs = 300;

/** A popover that keeps its content while it fades out. */
export function useEntryPopover() {
  const [state, setState] = useState<{ isOpen: boolean; content?: ReactNode }>({ isOpen: false });
  useEffect(() => {
    if (state.isOpen || !state.content) return;
    const timer = setTimeout(() => setState({ isOpen: false }), closeAnimationMs);
    return () => clearTimeout(timer);
  }, [state]);
  return {
    ...state,
    open: (content: ReactNode) => setState({ isOpen: true, content }),
    close: () => setState((last) => ({ ...last, isOpen: false })),
  };
}
