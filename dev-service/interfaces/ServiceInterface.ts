import type { Route } from '../http/Router.ts';
import type { ServiceContext } from '../ServiceContext.ts';

/** One of the service's interfaces: the routes it handles, over what all interfaces share. */
export type ServiceInterface = (context: ServiceContext) => Route[];
