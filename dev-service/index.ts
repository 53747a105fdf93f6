export type { DevServiceControl } from './control/controlOperations.ts';
export type { Failure } from './control/Failure.ts';
export { type DevService, type DevServiceOptions, startDevService } from './startDevService.ts';
