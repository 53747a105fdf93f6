export { buildForThisRun as default } from '../../../scripts/buildApplication.ts';
