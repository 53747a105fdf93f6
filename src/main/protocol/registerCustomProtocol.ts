import type { EitherResult } from 'corvane-err-utils';
import type { HostSession } from '../host/index.ts';
import { registerCorvaneDesktopInnerProtocol } from './applicationScheme.ts';
import { type ResourceSource, registerCorvaneDesktopResProtocol } from './resourceScheme.ts';

/** Serves both of the application's own schemes for the pages of a storage partition. */
export function registerCustomProtocol(
  session: HostSession,
  scheme: string,
  resources: ResourceSource,
): EitherResult<undefined> {
  registerCorvaneDesktopResProtocol(session, resources);
  return registerCorvaneDesktopInnerProtocol(session, scheme);
}
