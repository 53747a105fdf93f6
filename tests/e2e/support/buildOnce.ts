import { buildApplication } from '../../../scripts/buildApplication.ts';

/** Runs before the end-to-end tests: the application shows the pages of this very state. */
export default (): Promise<void> => buildApplication('local');
