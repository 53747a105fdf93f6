import { setImmediate } from 'node:timers/promises';
import { Controller, createHistoryPlugin, createSchemaPlugin } from 'quintel-ostrand/engine';
import { Block, Document, Selection, Text, Value } from 'quintel-ostrand/model';
import { atMost, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Document model';

const line = 'A line of text, as long as lines of a letter usually are.';

const createDocument = (paragraphs: number) =>
  Document.create({
    nodes: Array.from({ length: paragraphs }, () => Block.create({ nodes: [Text.create(line)] })),
  });

/** What a host demands of its documents, and each edit is checked against. */
const schema = createSchemaPlugin({
  document: { nodes: [{ match: { klass: 'block' }, min: 1 }] },
  blocks: { paragraph: { nodes: [{ match: [{ klass: 'text' }, { klass: 'inline' }], min: 1 }] } },
});

function createEditor(paragraphs: number): Controller {
  const document = createDocument(paragraphs);
  const { key } = document.assertTextByPath([paragraphs >> 1, 0]);
  const point = { key, offset: 10 };
  const selection = Selection.create({ anchor: point, focus: point });
  return Controller.create({
    value: Value.create({ document, selection }),
    plugins: [createHistoryPlugin(), { schema }],
  });
}

function time(job: () => void): number {
  const start = performance.now();
  job();
  return performance.now() - start;
}

/** Runs a job a few times, each on an editor of its own. */
async function repeat<Result>(
  paragraphs: number,
  job: (controller: Controller) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  for (let round = 0; round < 9; round += 1) {
    const controller = createEditor(paragraphs);
    results.push(job(controller));
    controller.destroy();
    // Scheduled flushes keep their editor in memory until the turn ends.
    await setImmediate();
  }
  return results;
}

async function typeMs(paragraphs: number): Promise<number> {
  const rounds = await repeat(paragraphs, (controller) =>
    median(
      Array.from({ length: 200 }, () => time(() => controller.command('insertText', 'x').flush())),
    ),
  );
  return median(rounds);
}

async function pasteMs(): Promise<number> {
  const rounds = await repeat(1000, (controller) => {
    const fragment = createDocument(5000);
    return time(() => controller.command('insertFragment', fragment).flush());
  });
  return median(rounds);
}

async function boldMs(): Promise<[bold: number, undo: number]> {
  const rounds = await repeat(10_000, (controller) => {
    controller.command('moveToRangeOfNode', controller.value.document).flush();
    const bold = time(() => controller.command('addMark', 'bold').flush());
    const undo = time(() => controller.command('undo').flush());
    if (controller.value.document.getLastText()?.getMarks().length) throw new Error('Still bold');
    return { bold, undo };
  });
  return [median(rounds.map(({ bold }) => bold)), median(rounds.map(({ undo }) => undo))];
}

export async function run(): Promise<Figure[]> {
  const fewMs = await typeMs(10_000);
  const manyMs = await typeMs(50_000);
  const pastedMs = await pasteMs();
  const [markMs, undoMs] = await boldMs();
  return [
    {
      figure: 'One character typed in 10,000 paragraphs',
      value: `${fewMs.toFixed(3)} ms`,
      aim: atMost(fewMs, 1, 'ms'),
    },
    {
      figure: 'The same in 50,000 paragraphs',
      value: `${(manyMs / fewMs).toFixed(1)} times as long`,
      aim: atMost(manyMs / fewMs, 1.5, 'times'),
    },
    {
      figure: '5,000 pasted lines',
      value: `${pastedMs.toFixed(0)} ms`,
      aim: atMost(pastedMs, 60, 'ms'),
    },
    {
      figure: '10,000 paragraphs made bold',
      value: `${markMs.toFixed(0)} ms`,
      aim: atMost(markMs, 200, 'ms'),
    },
    {
      figure: 'Its undo',
      value: `${undoMs.toFixed(0)} ms`,
      aim: atMost(undoMs, 200, 'ms'),
    },
  ];
}
