import type { HTMLAttributes, ReactNode } from 'react';
import type { Composer } from '../tabs/composeTabConfig.ts';

export interface ComposeDrop {
  /** For the page's root element, which is positioned. */
  wrapperProps: HTMLAttributes<HTMLElement>;
  /** Rendered as the root's last child. */
  overlay: ReactNode;
  /** The returned wait resolves to false if a mail that was being attached could not be. */
  captureMailDropWaiter: () => () => Promise<boolean>;
}

export function useComposeDrop(_options: { composer: Composer; disabled: boolean }): ComposeDrop {
  return { wrapperProps: {}, overlay: null, captureMailDropWaiter: () => async () => true };
}
