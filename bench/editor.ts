import type { Page } from 'playwright-core';
import { startEditorBrowser } from './editor/editorPage.ts';
import { bodyOf, percentile95, typeInBody } from './editor/typing.ts';
import { atMost, duration } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Rich-text editor in a page';

async function typeInLongBody(page: Page) {
  const times = await typeInBody(page, { kilobytes: 70 });
  return { times, exports: await page.evaluate(() => exportCount) };
}

async function exportOrdinaryMail(page: Page) {
  await page.evaluate((html) => mountEditor(html, false), bodyOf(8));
  const times: number[] = [];
  for (let round = 0; round < 9; round++) {
    await page.keyboard.type('a');
    times.push(
      await page.evaluate(() => {
        const start = performance.now();
        editorHandle.getContent();
        return performance.now() - start;
      }),
    );
  }
  return median(times);
}

async function openReply(page: Page) {
  const reply = `<div><br></div><blockquote class="corvane-quote">${bodyOf(3 * 1024)}</blockquote>`;
  const time = await page.evaluate((html) => mountEditor(html, true), reply);
  await page.keyboard.type('Hi');
  const body = await page.evaluate(() => editorHandle.getContent());
  if (!body.includes('Hi') || body.length < reply.length)
    throw new Error('The reply lost its text or quote.');
  await page.close();
  return time;
}

export async function run() {
  await using browser = await startEditorBrowser();
  const { times, exports } = await typeInLongBody(await browser.newPage());
  const exportMs = await exportOrdinaryMail(await browser.newPage());
  const replies: number[] = [];
  for (let round = 0; round < 5; round++) replies.push(await openReply(await browser.newPage()));
  return [
    duration('A key in a 70 KB body, 95th percentile', percentile95(times), 16),
    {
      figure: `Exports during ${times.length} keys`,
      value: String(exports),
      aim: atMost(exports, 0, 'exports'),
    },
    duration('Export of an 8 KB mail', exportMs, 50),
    duration('Reply with a folded 3 MB quote ready for typing', median(replies), 500),
  ];
}
