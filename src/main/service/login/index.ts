export { createLoginFragment } from './loginFragment.ts';
export { resolveAccountTimeZone } from './resolveAccountTimeZone.ts';
