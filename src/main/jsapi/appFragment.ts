import { BridgeFragment } from 'desktop-bridge';
import type { AppContract, LinkInApp } from '#common/bridge/app.ts';
import type { HostApp, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';

const logger = getLogger('main.jsapi.app');
const size = { width: 1280, height: 800 };

interface Link {
  accountId: string;
  /** Absent while the browser creates it. */
  window?: HostWindow;
  isClosed: boolean;
}

/**
 * Lets pages end the application and open web pages in windows of it. `closeLinks` closes these windows,
 * which can show a user's mail, when an account ends, or all of them when the user logs out.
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
}): { fragment: BridgeFragment<AppContract>; closeLinks: (accountId?: string) => Promise<void> } {
  const links = new Set<Link>();
  const subWindows = new Map<string, Promise<HostWindow>>();

  async function openWindow(accountId: string, title: string, url: string): Promise<HostWindow> {
    const link: Link = { accountId, isClosed: false };
    links.add(link);
    const window = await createWindow({ ...size, title }, { bridge: false });
    if (link.isClosed) {
      await window.destroy();
      return window;
    }
    link.window = window;
    window.on('closed', () => links.delete(link));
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
    const { accountId, singletonKey } = link;
    const [title, url] =
      'initialUrl' in link ? [link.initialTitle, link.initialUrl] : [link.title, link.url];
    if (!isWebAddress(url)) {
      logger.warn(`no web address: ${JSON.stringify(url.slice(0, 20))}`);
      return;
    }
    if (!singletonKey) {
      await openWindow(accountId, title, url);
      return;
    }
    // Mails of two accounts can have the same id.
    const key = JSON.stringify([accountId, singletonKey]);
    const known = subWindows.get(key);
    if (known) {
      const window = await known;
      if (await window.isMinimized()) await window.restore();
      if (!window.isVisible()) await window.show();
      await window.focus();
      return;
    }
    const opening = openWindow(accountId, title, url);
    subWindows.set(key, opening);
    const forget = () => void subWindows.delete(key);
    opening.then((window) => (window.isDestroyed ? forget() : window.on('closed', forget)), forget);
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
    async closeLinks(accountId) {
      const closed = [...links].filter((link) => (accountId ?? link.accountId) === link.accountId);
      for (const link of closed) {
        link.isClosed = true;
        links.delete(link);
      }
      await Promise.all(closed.map(({ window }) => window?.destroy()));
    },
  };
}

/** A mail can hold links of any kind; one to a file would open beside the application's own pages. */
function isWebAddress(url: string): boolean {
  const protocol = URL.parse(url)?.protocol;
  return protocol === 'http:' || protocol === 'https:';
}
