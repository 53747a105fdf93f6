import type { Page } from 'playwright-core';
import { startEditorBrowser } from './editor/editorPage.ts';
import { atMost, duration } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Rich-text editor in a page';

declare global {
  var keyTimes: number[];
}

const paragraph =
  '<p>The <b>delivery</b> for the north pier is <a href="https://example.test/plan">planned</a> for Tuesday, and the crew has confirmed that the berth will be free from the early morning until noon.</p>';
const table = `<table border="1">${'<tr><td>North pier</td><td>1,204</td><td>18</td></tr>'.repeat(3)}</table>`;
const section = paragraph.repeat(6) + table;
const bodyOf = (kilobytes: number) =>
  section.repeat(Math.ceil((kilobytes * 1024) / section.length));

/** Runs in the page: times each key from its press until its result is laid out for the next frame. */
function recordKeyTimes() {
  globalThis.keyTimes = [];
  let start = 0;
  let frameStart = 0;
  let handlerMs = 0;
  const onKeyDown = () => {
    start = performance.now();
    handlerMs = 0;
    // The wait for the next frame is the display's, not the editor's.
    requestAnimationFrame(() => {
      frameStart = performance.now();
      setTimeout(() => keyTimes.push(handlerMs + performance.now() - frameStart));
    });
  };
  const noteHandled = () => {
    document.body.getBoundingClientRect();
    handlerMs = performance.now() - start;
  };
  addEventListener('keydown', onKeyDown, true);
  editorHandle.getRoot().addEventListener('keydown', noteHandled);
  editorHandle.getRoot().addEventListener('input', noteHandled);
}

async function typeInLongBody(page: Page) {
  await page.evaluate((html) => mountEditor(html, false), bodyOf(70));
  await page.locator('[role="textbox"] p').nth(100).click();
  await page.evaluate(recordKeyTimes);
  await page.keyboard.type('Could you confirm the berth for the second ship as well?\n'.repeat(4), {
    delay: 40,
  });
  return page.evaluate(() => ({ times: keyTimes.toSorted((a, b) => a - b), exports: exportCount }));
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
    duration(
      'A key in a 70 KB body, 95th percentile',
      times[Math.floor(times.length * 0.95)] ?? Number.NaN,
      16,
    ),
    {
      figure: `Exports during ${times.length} keys`,
      value: String(exports),
      aim: atMost(exports, 0, 'exports'),
    },
    duration('Export of an 8 KB mail', exportMs, 50),
    duration('Reply with a folded 3 MB quote ready for typing', median(replies), 500),
  ];
}
