import { buildPages } from '../../../scripts/buildPages.ts';

/** Runs before the end-to-end tests: the application shows the pages of this very state. */
export default (): Promise<void> => buildPages('local');
