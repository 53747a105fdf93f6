export { type DevService, type DevServiceOptions, startDevService } from './startDevService.ts';
