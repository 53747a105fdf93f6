import { beforeEach, onTestFinished } from 'vitest';
import { editorUnderTest } from '../testing/composeWindow.ts';

// What both editors promise: the same tests, with the switch "New editor" off.
editorUnderTest.isClassic = true;

beforeEach(() => {
  localStorage.setItem('desktop-editor-v2-enabled', 'false');
  onTestFinished(() => localStorage.removeItem('desktop-editor-v2-enabled'));
});

await import('./nothingIsLost.browser.test.tsx');
await import('./sending.browser.test.tsx');
await import('./typeAhead.browser.test.tsx');
await import('./writing.browser.test.tsx');
