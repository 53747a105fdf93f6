import { KitThemeProvider, useObservable } from 'corvane-component';
import { dark, tokens } from 'corvane-design-tokens';
import { ok } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import { observeMatchMedia } from 'corvane-utils/dom';
import type { ReactNode } from 'react';
import { startPage } from '../../../../corvane-web/src/entry/index.ts';
import type { PageParams } from '../../../common/pageParams/index.ts';

const darkScheme =
  observeMatchMedia(window, '(prefers-color-scheme: dark)')?.observable ?? observable(false);

/** Dresses a page by day and by night, as the desktop is. */
function SystemTheme({ children }: { children: ReactNode }) {
  const isDark = useObservable(darkScheme);
  return <KitThemeProvider tokens={isDark ? dark : tokens}>{children}</KitThemeProvider>;
}

/** Draws one of the application's pages with what the main process has told it in its address. */
export function openPage<Params extends PageParams>({
  isParams,
  render,
}: {
  isParams: (value: unknown) => value is Params;
  render: (params: Params) => ReactNode;
}): void {
  const container = document.getElementById('root');
  if (!container) throw new Error('The page has no element to be drawn in');
  startPage({
    container,
    url: location.href,
    isParams,
    changeAppLanguage: async () => ok(),
    render: (params) => <SystemTheme>{render(params)}</SystemTheme>,
  });
}
