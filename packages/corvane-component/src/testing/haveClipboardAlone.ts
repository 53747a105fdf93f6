import { afterEach, beforeEach } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    takeClipboard: () => Promise<void>;
    returnClipboard: () => Promise<void>;
  }
}

/** For tests that copy and paste: those of other files, which run at the same time, wait. */
export function haveClipboardAlone() {
  beforeEach(() => commands.takeClipboard());
  afterEach(() => commands.returnClipboard());
}
