/*
 * Times the same keywords twice: first as plain requests to the service, then in the page from
 * Enter to the marked result rows. The plain requests have to come first, because they make the
 * service build its index, whose cost would otherwise fall into the page's first search. Typing is
 * measured last, in the same search box.
 */
import { connectTestClient, sampleEmail as email } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import type { DevService } from '../../dev-service/index.ts';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

const keywords = ['arrival', 'delivery', 'crane', 'customs', 'pilot'];
const box = 'search input';

export async function measureSearch(page: Page, service: DevService): Promise<Figure[]> {
  const { client, dispose } = connectTestClient(service, email);
  const serviceTimes: number[] = [];
  // The extra first keyword pays for the index. `shift` below takes its time out again, so that
  // the median covers the other five requests.
  for (const keyword of ['harbour', ...keywords]) {
    const query = JSON.stringify({ keyword, advancedSearch: true });
    const start = performance.now();
    await client.request('MailQueryMailList', { query, offset: 0, length: 80 });
    serviceTimes.push(performance.now() - start);
  }
  dispose();
  const indexingTime = serviceTimes.shift() ?? 0;

  const times: number[] = [];
  for (const keyword of keywords) times.push(await timeSearch(page, keyword));
  return [
    duration('Enter to first result rows, first search', times[0] ?? 0, 150),
    duration('Enter to first result rows, median', median(times), 100),
    {
      figure: 'The same requests without the client, median',
      value: `${median(serviceTimes).toFixed(0)} ms`,
    },
    {
      figure: 'Before them, the request that makes the service build its index',
      value: `${indexingTime.toFixed(0)} ms`,
    },
    duration('Typing in the search box, per key with layout', await timeTyping(page), 16),
  ];
}

/** Enter comes before the suggestions are requested, so that the service runs one search only. */
async function timeSearch(page: Page, keyword: string): Promise<number> {
  await page.locator(box).focus();
  await page.waitForTimeout(1000);
  await page.keyboard.insertText(keyword);
  return page.locator(box).evaluate(async (input, word) => {
    // The clock starts inside the page, so that the way between the benchmark and the browser
    // isn't counted.
    const start = performance.now();
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', keyCode: 13, bubbles: true }));
    // Rows of the previous keyword may still be shown. They don't end the wait, as a mark has to
    // hold exactly this word. The keyword itself must be in lower case.
    const hasRows = () =>
      [...document.querySelectorAll('[aria-label="Results"] mark')].some(
        ({ textContent }) => textContent.toLowerCase() === word,
      );
    while (!hasRows()) {
      if (performance.now() - start > 30_000) throw new Error(`Nothing was found for "${word}".`);
      await new Promise(requestAnimationFrame);
    }
    // A frame callback runs before its frame is painted. The timeout lets the frame finish first.
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  }, keyword);
}

async function timeTyping(page: Page): Promise<number> {
  await page.locator(box).focus();
  const times = await page.evaluate(async () => {
    const measured: number[] = [];
    for (const letter of 'inspection of the crane on quay four') {
      // Waits 400 ms before a space, which is a pause after each word, and 100 ms before a letter.
      // The pauses aren't measured.
      await new Promise((resolve) => setTimeout(resolve, letter === ' ' ? 400 : 100));
      const start = performance.now();
      document.execCommand('insertText', false, letter);
      await new Promise((resolve) => setTimeout(resolve));
      // Reading a box forces the outstanding layout, so its cost falls into the time of this key.
      document.body.getBoundingClientRect();
      measured.push(performance.now() - start);
    }
    return measured;
  });
  return median(times);
}
