import type { Page } from 'playwright-core';
import { startEditorBrowser } from '../editor/editorPage.ts';
import { percentile95, typeInBody } from '../editor/typing.ts';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';
import { mistake } from './instantService.ts';

declare global {
  /** Proofreads the mounted editor, and resolves when its text has been checked. */
  var startProofreading: () => Promise<void>;
  /** From each response of the service to the frame that shows a new underline. */
  var underlineTimes: number[];
}

const proofreadingSource = `
  import { useReactiveValue } from 'corvane-component';
  import { createInstantService } from '/bench/proofreading/instantService.ts';
  import { createServiceCheckers } from '/corvane-web/src/modules/proofreading/engine/service/createServiceCheckers.ts';
  import { RoosterProofreadingPresentation } from '/corvane-web/src/modules/proofreading/panel/RoosterProofreadingPresentation.tsx';
  import { startProofreadingSession } from '/corvane-web/src/modules/proofreading/panel/useProofreadingSession.ts';

  const Underlines = ({ host }) => (
    <RoosterProofreadingPresentation
      host={host}
      issues={useReactiveValue(host.runtime).value.issues}
      onSelectIssue={ignore}
      onClearIssueSelection={ignore}
      onAcceptIssue={ignore}
      onIgnoreIssue={ignore}
    />
  );
  globalThis.underlineTimes = [];
  globalThis.startProofreading = async () => {
    const { client, sent } = createInstantService();
    let respondedAt = 0;
    const request = async (key, parameters) => {
      const response = await client.request(key, parameters);
      if (response.value.results.some(({ issues }) => issues.length > 0)) {
        respondedAt = performance.now();
      }
      return response;
    };
    const { host } = startProofreadingSession(editorInstance, createServiceCheckers({ request }), {
      grammarChecker: { enabled: true, autoCorrect: true },
      clarityChecker: { enabled: true },
    });
    const place = document.body.appendChild(document.createElement('div'));
    createRoot(place).render(
      <KitThemeProvider tokens={tokens}>
        <Underlines host={host} />
      </KitThemeProvider>,
    );
    let shown = 0;
    new MutationObserver(() => {
      const { length } = document.querySelectorAll('[data-testid="proofreading-underlines"] > span');
      if (length > shown && respondedAt > 0) {
        const start = respondedAt;
        respondedAt = 0;
        requestAnimationFrame(() =>
          setTimeout(() => underlineTimes.push(performance.now() - start)),
        );
      }
      shown = length;
    }).observe(document.body, { childList: true, subtree: true });
    let known = -1;
    while (sent.length === 0 || sent.length > known) {
      known = sent.length;
      await new Promise((resolve) => setTimeout(resolve, 500));
    }
  };
`;

async function typeWithAndWithout(newPage: () => Promise<Page>, kilobytes: number) {
  const times = { on: [] as number[], off: [] as number[] };
  // By turns, so that whatever else the machine does slows both.
  for (let round = 0; round < 3; round += 1) {
    for (const kind of ['off', 'on'] as const) {
      const page = await newPage();
      const onStart = kind === 'on' ? () => page.evaluate(() => startProofreading()) : undefined;
      times[kind].push(...(await typeInBody(page, { kilobytes, onStart })));
      await page.close();
    }
  }
  const at95 = (measured: number[]) => percentile95(measured.sort((a, b) => a - b));
  return { on: at95(times.on), off: at95(times.off) };
}

async function measureUnderlines(page: Page): Promise<number> {
  await typeInBody(page, {
    kilobytes: 70,
    onStart: () => page.evaluate(() => startProofreading()),
  });
  for (let count = 1; count <= 9; count += 1) {
    // A new text each time: the client remembers what the service said about the others.
    await page.keyboard.type(`We ${mistake} told you ${count}.\n`);
    await page.waitForFunction((wanted) => underlineTimes.length >= wanted, count);
  }
  return median(await page.evaluate(() => underlineTimes));
}

/** Types into long mails with a production build of the compose editor. */
export async function measureTyping(): Promise<Figure[]> {
  await using browser = await startEditorBrowser(proofreadingSource);
  const long = await typeWithAndWithout(browser.newPage, 70);
  const veryLong = await typeWithAndWithout(browser.newPage, 290);
  const underlineMs = await measureUnderlines(await browser.newPage());
  return [
    { figure: 'A key in a 70 KB mail without proofreading', value: `${long.off.toFixed(2)} ms` },
    duration('What proofreading adds, 95th percentile', Math.max(long.on - long.off, 0), 2),
    {
      figure: 'A key in a 290 KB mail without proofreading',
      value: `${veryLong.off.toFixed(2)} ms`,
    },
    duration('The same with proofreading, 95th percentile', veryLong.on, 16),
    duration("From the service's response to the underline", underlineMs, 50),
  ];
}
