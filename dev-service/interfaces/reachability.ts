import { text } from '../http/ServiceResponse.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** Tells clients that the service can be reached. */
export const reachability: ServiceInterface = () => [
  { method: 'GET', path: '/status.vantrel', handle: () => text('ok') },
];
