import { loadavg } from 'node:os';
import type { Page } from 'playwright-core';
import { type EditorKind, startEditorBrowser } from './editor/editorPage.ts';
import { bodyOf, percentile95, typeInBody } from './editor/typing.ts';
import { atMost, duration } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Classic editor in a page';

/** The main thread's time until the body is on screen. */
async function measureMount(page: Page, html: string, kind: EditorKind): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const readBusyMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return (metrics.find((metric) => metric.name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
  };
  const before = await readBusyMs();
  await page.evaluate(([body, editor]) => mountEditor(body, false, editor), [html, kind] as const);
  const after = await readBusyMs();
  await page.close();
  return after - before;
}

export async function run() {
  await using browser = await startEditorBrowser();
  const typeIn = async (kilobytes: number, kind: EditorKind) => {
    const page = await browser.newPage();
    const times = await typeInBody(page, { kilobytes, kind });
    await page.close();
    return percentile95(times);
  };
  const classicKey = await typeIn(70, 'classic');
  const newerKey = await typeIn(70, 'newer');
  const bareLongKey = await typeIn(730, 'bare');
  const classicLongKey = await typeIn(730, 'classic');
  const mounts: Record<'classic' | 'newer', number[]> = { classic: [], newer: [] };
  for (let round = 0; round < 3; round++) {
    for (const kind of ['classic', 'newer'] as const) {
      mounts[kind].push(await measureMount(await browser.newPage(), bodyOf(730), kind));
    }
  }
  const ratio = classicLongKey / bareLongKey;
  return [
    { figure: 'Load of the machine', value: loadavg()[0]?.toFixed(1) ?? '' },
    duration('A key in a 70 KB body, 95th percentile', classicKey, 8),
    { figure: 'The same in the newer editor', value: `${newerKey.toFixed(1)} ms` },
    {
      figure: 'A key in a 730 KB body, beside a bare editable element',
      value: `${classicLongKey.toFixed(1)} ms, ${ratio.toFixed(2)} ×`,
      aim: atMost(ratio, 1.3, '×'),
    },
    duration('A 730 KB body on screen, main thread', median(mounts.classic), 650),
    { figure: 'The same in the newer editor', value: `${median(mounts.newer).toFixed(0)} ms` },
  ];
}
