/*
 * Hands the locale to the components below through the context and to code outside the tree
 * through `globalLocale`, and mounts the dark colours while the mode is dark.
 */
import { type ReactNode, useLayoutEffect } from 'react';
import { defaultLocale, globalLocale, LocaleContext } from './locale.ts';
import { DarkGlobalStyle } from './theme.ts';

/** The language of the kit's texts, and the page's colours. */
export function VeldraProvider({
  mode = 'light',
  locale = defaultLocale,
  children,
}: {
  mode?: 'light' | 'dark';
  locale?: string;
  children?: ReactNode;
}) {
  // Runs before the ordinary effects of the same commit, so they read the new locale.
  useLayoutEffect(() => {
    globalLocale.current = locale;
  }, [locale]);
  return (
    <LocaleContext value={locale}>
      {mode === 'dark' && <DarkGlobalStyle />}
      {children}
    </LocaleContext>
  );
}
