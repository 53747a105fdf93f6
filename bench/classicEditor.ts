/*
 * Compares the classic editor with a newer one and a bare editable element, and also measures
 * pasting and undo in the page. Every measurement gets a page of its own from one shared browser,
 * so no document or undo history carries over. Typing is measured once for each kind and size,
 * while mounts and pastes are repeated three times for a median. The results are kept by kind, and
 * small reader functions pick them out for the figures.
 */
import { loadavg } from 'node:os';
import { type EditorKind, startEditorBrowser } from './editor/editorPage.ts';
import { pasteSheet } from './editor/pasteSheet.ts';
import { bodyOf, percentile95, typeInBody } from './editor/typing.ts';
import { measureUndoMemory } from './editor/undoMemory.ts';
import { atMost, duration } from './support/figure.ts';
import { watchMainThreadCpu } from './support/mainThreadCpu.ts';
import { median } from './support/median.ts';

export const name = 'Classic editor in a page';

const kinds: readonly EditorKind[] = ['classic', 'newer', 'bare'];

export async function run() {
  await using browser = await startEditorBrowser();

  async function measureTyping(kilobytes: number, kind: EditorKind) {
    const page = await browser.newPage();
    const readCpu = await watchMainThreadCpu(page);
    let start = 0;
    const times = await typeInBody(page, {
      kilobytes,
      kind,
      // The counter is read when typing starts, so that what `typeInBody` does before it calls
      // this stays out of the CPU time per key.
      onStart: async () => {
        start = await readCpu();
      },
    });
    // An average over the keys, whereas `time` is a 95th percentile: 400 ms of CPU time for 100
    // keys would give 4 ms.
    const cpu = ((await readCpu()) - start) / times.length;
    await page.close();
    return { time: percentile95(times), cpu };
  }

  async function measureMount(kind: EditorKind): Promise<number> {
    const page = await browser.newPage();
    const readCpu = await watchMainThreadCpu(page);
    // Read just before mounting, to leave out what loading the page has cost.
    const start = await readCpu();
    await page.evaluate(({ html, editor }) => mountEditor(html, false, editor), {
      html: bodyOf(730),
      editor: kind,
    });
    const cpu = (await readCpu()) - start;
    await page.close();
    return cpu;
  }

  const short = new Map<EditorKind, Awaited<ReturnType<typeof measureTyping>>>();
  const long = new Map<EditorKind, Awaited<ReturnType<typeof measureTyping>>>();
  const mounts = new Map<EditorKind, number[]>();
  for (const kind of kinds) {
    short.set(kind, await measureTyping(70, kind));
    long.set(kind, await measureTyping(730, kind));
  }
  // The kinds take turns within a round instead of running three times in a row, so a machine that
  // slows down for a while affects them more evenly.
  for (let round = 0; round < 3; round++) {
    for (const kind of kinds) {
      mounts.set(kind, [...(mounts.get(kind) ?? []), await measureMount(kind)]);
    }
  }
  const pastes: number[] = [];
  for (let round = 0; round < 3; round++) {
    const page = await browser.newPage();
    const readCpu = await watchMainThreadCpu(page);
    pastes.push(await pasteSheet(page, readCpu));
    await page.close();
  }
  const undoPage = await browser.newPage();
  const undoMegabytes = await measureUndoMemory(undoPage);
  await undoPage.close();

  const compare = (read: (kind: EditorKind) => number) =>
    `newer editor ${read('newer').toFixed(1)} ms, bare element ${read('bare').toFixed(1)} ms`;
  // Returns a reader for one map and one field, in the form that `compare` takes. A kind without a
  // result gives NaN, not a zero that would look like a very good time.
  const at = (measured: typeof short, field: 'time' | 'cpu') => (kind: EditorKind) =>
    measured.get(kind)?.[field] ?? Number.NaN;
  const mountOf = (kind: EditorKind) => median(mounts.get(kind) ?? []);
  // A ratio depends less on the speed of the machine than a time does. With 12 ms for the classic
  // editor and 10 ms for the bare element it is 1.20, within the aim of 1.3.
  const ratio = at(long, 'time')('classic') / at(long, 'time')('bare');
  return [
    { figure: 'Load of the machine', value: loadavg()[0]?.toFixed(1) ?? '' },
    duration('A key in a 70 KB body, 95th percentile', at(short, 'time')('classic'), 8),
    { figure: '  beside it', value: compare(at(short, 'time')) },
    duration('CPU time of such a key, on average', at(short, 'cpu')('classic'), 8),
    { figure: '  beside it', value: compare(at(short, 'cpu')) },
    {
      figure: 'A key in a 730 KB body, beside a bare editable element',
      value: `${ratio.toFixed(2)} ×`,
      aim: atMost(ratio, 1.3, '×'),
    },
    duration('CPU time until a 730 KB body is on screen', mountOf('classic'), 650),
    { figure: '  beside it', value: compare(mountOf) },
    duration('CPU time until 10,000 pasted cells are on screen', median(pastes), 1000),
    {
      figure: 'Memory of 100 undo levels of a mail with 10 MB of pictures',
      value: `${undoMegabytes.toFixed(0)} MB`,
      aim: atMost(undoMegabytes, 50, 'MB'),
    },
  ];
}
