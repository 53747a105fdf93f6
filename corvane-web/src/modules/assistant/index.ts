export { assistantContributions } from './contributions.ts';
