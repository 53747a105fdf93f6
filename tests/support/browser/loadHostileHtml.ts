import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    readHostileHtml(): Promise<string>;
  }
}

/** Resolves to known attempts to run a script from HTML. */
export async function loadHostileHtml(): Promise<string[]> {
  const text = await commands.readHostileHtml();
  return text.split(/\n|(?=<div id=)/).filter((attempt) => attempt.trim() !== '');
}
