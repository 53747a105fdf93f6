import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { TestDesktop } from './desktop.ts';
import { until } from './startApplication.ts';

interface StoredTabs {
  tabInfos?: readonly { isFocused: boolean; location: { pathname: string } }[];
}

/** Each block of 32 KB begins with a header. */
const headerSize = 7;

/** What the browser has written to the disk of the pages' local storage, with the open tabs. */
export async function readStoredTabs({ dataRoot }: Pick<TestDesktop, 'dataRoot'>): Promise<string> {
  const folder = join(dataRoot, 'browser/Default/Local Storage/leveldb');
  const logs = (await readdir(folder)).filter((name) => name.endsWith('.log'));
  const contents = await Promise.all(logs.map((name) => readFile(join(folder, name), 'latin1')));
  // An entry may go on in the next block, behind its header.
  const blocks = contents.flatMap((content) => content.match(/[\s\S]{1,32768}/g) ?? []);
  return blocks.map((block) => block.slice(headerSize)).join('');
}

/**
 * Waits until the tabs are on the disk as they are now. Chromium writes local storage a second after
 * a change, and when it ends; on a busy machine, the latter sometimes fails.
 */
export async function waitForStoredTabs(desktop: TestDesktop, page: Page): Promise<void> {
  await until('the tabs to be stored', async () => {
    const snapshot = await page.evaluate(() => {
      const isSnapshot = ([key]: [string, string]) => key.startsWith('webmail-tabs:');
      const [, snapshot = '{}'] = Object.entries<string>(localStorage).find(isSnapshot) ?? [];
      const { tabInfos = [] }: StoredTabs = JSON.parse(snapshot);
      const shown = tabInfos.find(({ isFocused }) => isFocused)?.location.pathname;
      const isCurrent = shown !== undefined && location.hash.split('?')[0]?.endsWith(shown);
      return isCurrent && snapshot;
    });
    if (!snapshot) return false;
    const stored = await readStoredTabs(desktop);
    const latest = stored.slice(stored.lastIndexOf('{"version"'));
    return latest.startsWith(snapshot);
  });
}
