import { EventEmitter } from 'node:events';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { HostApp, HostSession } from '../host/index.ts';
import { argumentsToString } from '../monitor/argumentsToString.ts';
import { getLogger } from '../monitor/logger.ts';

const logger = getLogger('main.protocol');

/** The desktop's tools are slow scripts, which would hold up the first window. */
const registrationDelayMs = 3000;

/** Carries the application's own URLs from wherever they arrive to the router. */
export const globalDataEvent = new EventEmitter<{ CorvaneDesktopProtocol: [uri: string] }>();

/** Hands one of the application's own URLs to whoever listens. */
export function handleCorvaneDesktopProtocol(uri: string): void {
  globalDataEvent.emit('CorvaneDesktopProtocol', uri);
}

/** Lets pages of a storage partition use the application's own URLs. */
export function registerCorvaneDesktopInnerProtocol(
  session: HostSession,
  scheme: string,
): EitherResult<undefined> {
  if (session.isSchemeHandled(scheme)) return ok();
  const isRegistered = session.handleScheme(scheme, ({ url, isPageAction }) => {
    // An image in a mail must not trigger a route.
    if (!isPageAction) return { refused: true };
    handleCorvaneDesktopProtocol(url);
    return { body: '', contentType: 'text/plain', status: 204 };
  });
  if (isRegistered) return ok();
  return err({
    code: GlobalErrCode.ELECTRON_REGISTER_CUSTOM_PROTOCOL_FAILED,
    reason: `Failed to register ${scheme} protocol`,
  });
}

/** Makes the system start this application for its URLs, and takes them from later starts. */
export function registerCorvaneDesktopProtocol(app: HostApp, scheme: string): void {
  setTimeout(async () => {
    const isDefault = await app.setAsDefaultProtocolClient(scheme);
    if (!isDefault) logger.warn(`the system does not open ${scheme} addresses with this program`);
  }, registrationDelayMs).unref();
  app.onSecondInstance((args) => {
    logger.debug(`second-instance event: args: ${argumentsToString(args)}`);
    const uri = args.find((argument) => argument.toLowerCase().startsWith(`${scheme}://`));
    if (uri) handleCorvaneDesktopProtocol(uri);
  });
}
