import type { ServiceContext } from '../ServiceContext.ts';
import { controlOperations, type DevServiceControl } from './controlOperations.ts';

/** Binds the control operations to a running service. */
export function createControl(service: ServiceContext): DevServiceControl {
  const bound = Object.entries(controlOperations).map(([name, { schema, run }]) => [
    name,
    (requested: unknown) => (run as Run)(service, schema.parse(requested)),
  ]);
  return Object.fromEntries(bound) as DevServiceControl;
}

/** Every operation takes what its own schema returns. */
type Run = (service: ServiceContext, requested: unknown) => unknown;
