import type { UserAgent } from '#web/hooks/host/index.ts';
import { norvo } from '../../norvo.ts';

export function desktopOpenLinkExternal({ url }: { url: string }): void {
  void norvo.shell.openInBrowser(url.startsWith('//') ? `https:${url}` : url);
}

/** Opens links through the main process, whose `openInBrowser` refuses kinds that it doesn't know. */
export function desktopOpenLinkApi(
  baseUrl: string,
): Pick<UserAgent, 'openLinkInApp' | 'openLinkExternal'> {
  const resolve = (url: string) => URL.parse(url, baseUrl || undefined)?.href ?? url;
  return {
    openLinkExternal: desktopOpenLinkExternal,
    openLinkInApp: (link) =>
      void norvo.app.openLinkInApp(
        'singletonKey' in link
          ? { ...link, initialUrl: resolve(link.initialUrl) }
          : { ...link, url: resolve(link.url) },
      ),
  };
}
