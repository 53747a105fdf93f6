/*
 * Measures the assistant in two settings and turns the times into figures. A browser fed by a
 * local service gives the time to the first words and the cost of a long streamed answer; the
 * desktop application, started afterwards, gives the figures for opening the panel. Both answer
 * measurements share one browser but open and close their own page.
 */
import { loadavg } from 'node:os';
import { measureOpenPanel } from './assistant/openPanel.ts';
import { type StreamedAnswer, startAnswerBrowser } from './assistant/startAnswerBrowser.ts';
import { atMost, duration, type Figure } from './support/figure.ts';
import { startTaskTrace } from './support/mainThread.ts';
import { median } from './support/median.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'Assistant';

type Browser = Awaited<ReturnType<typeof startAnswerBrowser>>;

const sentence =
  'The **delivery** for the north pier is [planned](https://firma.example/plan) for Tuesday, and the crew has confirmed the berth.';

function writeAnswer(kilobytes: number): string {
  const section = [
    '## North pier',
    ...new Array(6).fill(`${sentence} ${sentence}`),
    `- ${sentence}\n- ${sentence}\n- ${sentence}`,
    '| Pier | Ships |\n| --- | --- |\n| North | 18 |\n| South | 12 |',
    '```\nberth 4: free\nberth 7: taken\n```',
  ].join('\n\n');
  const length = kilobytes * 1024;
  // The count ignores the two line breaks added to the section, so the repeated text is long
  // enough before it is cut. For 40 KB the result has exactly 40,960 characters, and may end in
  // the middle of a table or code block.
  return `${section}\n\n`.repeat(Math.ceil(length / section.length)).slice(0, length);
}

async function measureFirstWords(browser: Browser): Promise<number> {
  const answer = { text: 'Dear Ms. Lee, the berth is free on Tuesday.', pieces: 2, pauseMs: 200 };
  const times: number[] = [];
  const { page } = await browser.openPage(answer);
  for (let round = 0; round < 7; round += 1) {
    times.push((await page.evaluate(() => showAnswer())).firstWordsMs);
  }
  await page.close();
  // The first answer also compiles the code.
  return median(times.slice(1));
}

async function measureLongAnswer(browser: Browser, answer: StreamedAnswer) {
  const { page, cdp } = await browser.openPage({ ...answer, pieces: 20 });
  // Mounts the view and compiles the code.
  await page.evaluate(() => showAnswer());
  // The service reads the answer at the next request, so the page that has just shown 20 pieces
  // now gets 1,000 without being reloaded. The trace starts after the warm-up and leaves it out.
  browser.setAnswer(answer);
  const stop = await startTaskTrace(cdp);
  const { shownLength } = await page.evaluate(() => showAnswer());
  const tasks = await stop();
  await page.close();
  // Markdown signs and link targets are not part of the shown text, so it is shorter than the
  // source. Half of it, 20,480 of 40,960 characters, is enough to tell a rendered answer from an
  // empty box.
  if (shownLength < answer.text.length / 2) throw new Error('The answer was not shown.');
  return {
    totalMs: tasks.reduce((sum, { cpuMs }) => sum + cpuMs, 0),
    longestMs: Math.max(...tasks.map(({ cpuMs, isOfPage }) => (isOfPage ? cpuMs : 0))),
  };
}

export async function run(): Promise<Figure[]> {
  await using browser = await startAnswerBrowser();
  const firstWordsMs = await measureFirstWords(browser);
  const text = writeAnswer(40);
  const { totalMs, longestMs } = await measureLongAnswer(browser, {
    text,
    pieces: 1000,
    pauseMs: 16,
  });
  const opening = await withDesktop(({ inClient }) => inClient(measureOpenPanel));
  return [
    { figure: 'load of the machine', value: loadavg()[0]?.toFixed(1) ?? '' },
    ...opening,
    duration('first words on screen after the first piece', firstWordsMs, 50),
    duration('longest task while 40 KB arrive in 1,000 pieces', longestMs, 16),
    {
      figure: 'processor time for all of them',
      value: `${(totalMs / 1000).toFixed(1)} s`,
      aim: atMost(totalMs / 1000, 4, 's'),
    },
  ];
}
