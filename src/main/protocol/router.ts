import { withoutQuery } from 'corvane-httpclient';
import { getLogger } from '../monitor/logger.ts';
import { globalDataEvent } from './applicationScheme.ts';

type RouteHandler = (uri: string) => void;

const logger = getLogger('main.protocol.router');

/** Sends each of the application's own URLs to the handler of its path. */
export function createProtocolRouter() {
  const routes = new Map<string, RouteHandler>();
  let isSetUp = false;

  function handleProtocolUri(uri: string): void {
    const parsed = URL.parse(uri);
    if (!parsed) {
      logger.error(`Failed to parse URI: ${withoutQuery(uri)}`);
      return;
    }
    const key = `/${parsed.host}${parsed.pathname}`;
    const handler = routes.get(key);
    if (handler) handler(uri);
    else logger.warn(`No route matched for path: ${key}`);
  }

  return {
    handleProtocolUri,

    /** Handles a path such as "/notification/calendar-open"; the first handler of a path stays. */
    registerRoute(key: string, handler: RouteHandler): void {
      if (!routes.has(key)) routes.set(key, handler);
    },

    /** Begins to take URLs; once is enough. */
    setupProtocolRouter(): void {
      if (isSetUp) return;
      isSetUp = true;
      globalDataEvent.on('CorvaneDesktopProtocol', handleProtocolUri);
    },
  };
}
