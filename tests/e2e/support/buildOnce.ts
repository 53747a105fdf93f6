export { useOwnBuild as default } from '../../../scripts/buildApplication.ts';
