import { EventEmitter } from 'node:events';
import { mkdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type {
  DesktopHost,
  HostTransfers,
  SaveDialogOptions,
  SchemeHandler,
} from '../../../src/main/host/index.ts';

/** The members of the desktop host that accounts use, and `system` to trigger their events. */
export function createWindowlessHost(folder: string, transfers?: HostTransfers) {
  const events = new EventEmitter();
  const subscribe = (name: string) => (listener: () => void) => {
    events.on(name, listener);
    return () => void events.off(name, listener);
  };
  const schemes = new Map<string, SchemeHandler>();
  const opened: string[] = [];
  const session = {
    getCookies: async () => [],
    setCookie: async () => undefined,
    handleScheme: (scheme: string, handler: SchemeHandler) => schemes.set(scheme, handler),
    setRequestHook: () => undefined,
  };
  const host = {
    app: {
      paths: { downloads: join(folder, 'downloads'), logs: folder, temp: tmpdir() },
      onQuit: subscribe('quit'),
    },
    transfers,
    network: { isOnline: () => true, onChange: subscribe('networkChange') },
    power: { onResume: subscribe('resume') },
    session: () => session,
    dialogs: {
      /** The user accepts the suggested path. */
      async showSaveDialog({ defaultPath = '' }: SaveDialogOptions) {
        await mkdir(dirname(defaultPath), { recursive: true });
        return defaultPath;
      },
    },
    openExternal: async (url: string) => void opened.push(url),
    showNotification: async () => undefined,
  };
  return {
    // Everything else needs a browser, and fails as a missing member.
    host: host as unknown as DesktopHost,
    system: {
      /** The URLs and files that were handed to other programs. */
      opened,
      /** Requests a URL of one of the application's schemes, as an image in a page does. */
      async loadImage(url: string) {
        const handler = schemes.get(new URL(url).protocol.slice(0, -1));
        if (!handler) throw new Error(`Nothing serves ${url}`);
        return handler({
          url,
          method: 'GET',
          headers: {},
          isPageAction: false,
          resourceType: 'image',
        });
      },
      resume: () => void events.emit('resume'),
      changeNetwork: () => void events.emit('networkChange'),
      quit: async () => void (await Promise.all(events.listeners('quit').map((end) => end()))),
    },
  };
}
