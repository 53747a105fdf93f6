import { BridgeFragment } from 'desktop-bridge';
import type { AppContract, LinkInApp } from '#common/bridge/app.ts';
import type { HostApp, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';

const logger = getLogger('main.jsapi.app');
const size = { width: 1280, height: 800 };

/**
 * Lets pages end the application and open web pages in windows of it. `closeLinks` closes these windows,
 * which can show a user's mail, when that user logs out.
 */
export function createAppFragment({
  app,
  createWindow,
  openLink,
}: {
  app: Pick<HostApp, 'quit' | 'relaunch'>;
  createWindow: SecureWindowFactory;
  /** Opens what such a page wants in a window of its own, and its links to email addresses. */
  openLink: (url: string) => void;
}): { fragment: BridgeFragment<AppContract>; closeLinks: () => Promise<void> } {
  const windows = new Set<HostWindow>();
  let closings = 0;
  const subWindows = new Map<string, Promise<HostWindow>>();

  async function openWindow(title: string, url: string): Promise<HostWindow> {
    const earlierClosings = closings;
    const window = await createWindow({ ...size, title }, { bridge: false });
    if (closings !== earlierClosings) {
      await window.destroy();
      return window;
    }
    windows.add(window);
    window.on('closed', () => windows.delete(window));
    window.on('openWindow', openLink);
    window.on('navigate', (target) => {
      if (/^mailto:/i.test(target)) openLink(target);
      return true;
    });
    // At the click: a web page can take seconds to load, and the user may be writing by then.
    await window.show();
    window.loadUrl(url).catch((error) => logger.error('open link in app failed', error));
    return window;
  }

  async function openLinkInApp(link: LinkInApp): Promise<void> {
    const { singletonKey } = link;
    const [title, url] =
      'initialUrl' in link ? [link.initialTitle, link.initialUrl] : [link.title, link.url];
    if (!isWebAddress(url)) {
      logger.warn(`no web address: ${JSON.stringify(url.slice(0, 20))}`);
      return;
    }
    if (!singletonKey) {
      await openWindow(title, url);
      return;
    }
    const known = subWindows.get(singletonKey);
    if (known) {
      const window = await known;
      if (await window.isMinimized()) await window.restore();
      if (!window.isVisible()) await window.show();
      await window.focus();
      return;
    }
    const opening = openWindow(title, url);
    subWindows.set(singletonKey, opening);
    const forget = () => void subWindows.delete(singletonKey);
    opening.then((window) => window.on('closed', forget), forget);
    await opening;
  }

  const fragment = new BridgeFragment<AppContract>('app', {
    quit: () => app.quit(),
    relaunch() {
      app.relaunch();
      return app.quit();
    },
    openLinkInApp: (_event, link) => openLinkInApp(link),
  });
  return {
    fragment,
    async closeLinks() {
      closings += 1;
      await Promise.all([...windows].map((window) => window.destroy()));
    },
  };
}

/** A mail can hold links of any kind; one to a file would open beside the application's own pages. */
function isWebAddress(url: string): boolean {
  const protocol = URL.parse(url)?.protocol;
  return protocol === 'http:' || protocol === 'https:';
}
