import { customConfiguration } from '#common/customConfig/index.ts';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import {
  createProtocolRouter,
  type ResourceSource,
  registerCorvaneDesktopProtocol,
  registerCustomProtocol,
} from '../protocol/index.ts';

const logger = getLogger('main.index');

/** Registers the application's URL schemes, and returns the router for URLs from outside. */
export function registerSchemes(host: DesktopHost, resources: ResourceSource) {
  const { scheme } = customConfiguration;
  const registered = registerCustomProtocol(host.session(), scheme, resources);
  if (registered.isErr()) logger.error(registered.value.reason);
  registerCorvaneDesktopProtocol(host.app, scheme);
  const router = createProtocolRouter();
  router.setupProtocolRouter();
  return router;
}
