export { createLoginFragment } from './loginFragment.ts';
