/*
 * Passes each mail file on in every selected combination of editor and way of sending, and counts
 * how closely the sent copies render like the original. Several pages work side by side, taking
 * file names from one shared list and adding to one shared map of counts. For a file, a page first
 * measures the mail by itself, then builds the quoted and copied bodies, then writes and measures
 * one copy per case. The counts end up as one figure per case, judged by the share of equal
 * copies.
 */
import { globSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Page } from 'playwright-core';
import { startEditorBrowser } from './editor/editorPage.ts';
import { compareLayouts, verdicts } from './quotedMail/compareLayouts.ts';
import { defineReadMailLayout } from './quotedMail/layoutPage.ts';
import { quotingSource, ways } from './quotedMail/writingPage.ts';
import { atLeast, type Figure } from './support/figure.ts';

export const name = 'Mail that is passed on, compared with the original';

/** `MAILS=folder` compares the HTML files of another folder, `ONLY=forward` only one way. */
const { MAILS: folder = join(import.meta.dirname, 'quotedMail/mails'), ONLY: only = '' } =
  process.env;
const cases = (['newer', 'classic'] as const)
  .flatMap((editor) =>
    Object.entries(ways).map(([way, send]) => ({ editor, send, key: `${way}, ${editor} editor` })),
  )
  .filter(({ key }) => key.includes(only));
const width = 800;
const pages = 4;

const drawPicture = (url: string) => {
  // A URL with 300x120 in it gives a picture of 300 by 120; without such a pair it is 100 by 60.
  const [, pictureWidth = 100, height = 60] = /(\d+)x(\d+)/.exec(url) ?? [];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${pictureWidth}" height="${height}"><rect width="100%" height="100%" fill="#89a"/></svg>`;
};

async function preparePage(page: Page): Promise<Page> {
  await page.route('**', (route) =>
    route.request().resourceType() === 'image'
      ? route.fulfill({ body: drawPicture(route.request().url()), contentType: 'image/svg+xml' })
      : route.fallback(),
  );
  await page.evaluate(defineReadMailLayout);
  return page;
}

export async function run(): Promise<Figure[]> {
  const files = globSync('*.html', { cwd: folder }).sort();
  await using browser = await startEditorBrowser(quotingSource);
  const counts = new Map<string, Record<string, number>>();

  async function compareAll(page: Page) {
    // Nothing is awaited between the check and pop, so two pages can't take the same file.
    for (let file = files.pop(); file; file = files.pop()) {
      const html = readFileSync(join(folder, file), 'utf8');
      const read = (body: string) =>
        page.evaluate((source) => readMailLayout(...source), [body, width] as const);
      const original = await read(html);
      const mail = await page.evaluate((source) => quoteAndCopy(source), html);
      for (const { key, editor, send } of cases) {
        const sent = await send(page, mail, editor);
        const { verdict, reason } = compareLayouts(original, await read(sent));
        const count = counts.get(key) ?? {};
        count[verdict] = (count[verdict] ?? 0) + 1;
        counts.set(key, count);
        if (verdict !== 'equal') {
          console.log(`  ${basename(file, '.html')}: ${key}: ${verdict} (${reason})`);
        }
      }
    }
  }
  // Read before the pages start, as they empty the list.
  const total = files.length;
  await Promise.all(
    Array.from({ length: pages }, async () =>
      compareAll(await preparePage(await browser.newPage())),
    ),
  );
  return [...counts].sort().flatMap(([key, count]) => {
    const equal = count.equal ?? 0;
    // 19 equal copies of 20 files give 95. Without files there are no counts, so nothing is
    // divided by zero.
    return {
      figure: key,
      value: verdicts.map((verdict) => `${count[verdict] ?? 0} ${verdict}`).join(', '),
      aim: atLeast(Math.round((equal / total) * 100), 95, '% equal'),
    };
  });
}
