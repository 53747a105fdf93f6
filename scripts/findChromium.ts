export { findChromium } from '../src/main/host/browser/findChromium.ts';
