import { EventEmitter } from 'node:events';
import { join } from 'node:path';
import type { DesktopHost } from '../../../src/main/host/index.ts';

/** The members of the desktop host that accounts use, and `system` to trigger their events. */
export function createWindowlessHost(folder: string) {
  const events = new EventEmitter();
  const subscribe = (name: string) => (listener: () => void) => {
    events.on(name, listener);
    return () => void events.off(name, listener);
  };
  const session = { setCookie: async () => undefined, handleScheme: () => undefined };
  const host = {
    app: { paths: { downloads: join(folder, 'downloads') }, onQuit: subscribe('quit') },
    network: { isOnline: () => true, onChange: subscribe('networkChange') },
    power: { onResume: subscribe('resume') },
    session: () => session,
  };
  return {
    // Everything else needs a browser, and fails as a missing member.
    host: host as unknown as DesktopHost,
    system: {
      resume: () => void events.emit('resume'),
      changeNetwork: () => void events.emit('networkChange'),
      quit: async () => void (await Promise.all(events.listeners('quit').map((end) => end()))),
    },
  };
}
