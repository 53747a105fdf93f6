import { setImmediate } from 'node:timers/promises';
import { EditorProofreadingCheckEngine } from '../corvane-web/src/modules/proofreading/engine/CheckEngine.ts';
import { detectEditorProofreadingTextProtectedRanges } from '../corvane-web/src/modules/proofreading/engine/protectedRanges.ts';
import { createServiceCheckers } from '../corvane-web/src/modules/proofreading/engine/service/createServiceCheckers.ts';
import { createInstantService, mistake } from './proofreading/instantService.ts';
import { measureTyping } from './proofreading/typing.ts';
import { atMost, duration, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Proofreading';

const paragraph =
  'Dear Ms. Lee, the delivery for the north pier is planned for Tuesday (www.firma.example/plan). ' +
  `We ${mistake} told you earlier, but the crew has only confirmed the berth today. ` +
  'Please write to ann.lee@firma.example if it has to change!';

/**
 * The number in front makes the paragraphs differ, so none repeats another's text.
 */
const createTexts = (kilobytes: number) =>
  Array.from(
    { length: Math.ceil((kilobytes * 1024) / paragraph.length) },
    (_, index) => `${index} ${paragraph}`,
  );

function startEngine() {
  const { sent, client } = createInstantService();
  const { grammar, clarity } = createServiceCheckers(client);
  const engine = new EditorProofreadingCheckEngine([grammar, clarity], [grammar.id, clarity.id]);
  // Part of the block ids, so the same text comes back under new ones: 1-0 becomes 2-0.
  let generation = 0;
  let blockIds: string[] = [];

  /** Replaces all blocks, as an undo does. */
  async function replaceText(texts: string[]): Promise<{ totalMs: number; longestTurnMs: number }> {
    generation += 1;
    // The number of results to wait for, one per text that contains the mistake.
    const expected = texts.filter((text) => text.includes(mistake)).length;
    let found = 0;
    // Counts afresh at each notice, so that results reported twice aren't added twice.
    const unsubscribe = engine.subscribe(() => {
      found = 0;
      for (const candidates of engine.getCandidatesByBlock().values()) found += candidates.length;
    });

    const turns: number[] = [];
    let turnStart = process.threadCpuUsage();
    const checks = texts.map((text, index) => {
      const protectedRanges = detectEditorProofreadingTextProtectedRanges(text);
      const blockId = `${generation}-${index}`;
      // The text serves as its own hash, so equal texts have equal hashes.
      const snapshot = { blockId, kind: 'paragraph', text, hash: text, protectedRanges } as const;
      const range = { start: 0, end: text.length };
      return { kind: 'fullBlock', request: { snapshot, range, scope: 'block' } } as const;
    });
    engine.applyBlockChanges({ dropBlockIds: blockIds, checks });
    blockIds = checks.map(({ request }) => request.snapshot.blockId);
    // Each pass lets waiting work run and then records the processor time since the last one. The
    // first turn also holds the preparation above. Usage comes in microseconds: 3000 user and 500
    // system make 3.5 ms.
    do {
      await setImmediate();
      const { user, system } = process.threadCpuUsage(turnStart);
      turns.push((user + system) / 1000);
      turnStart = process.threadCpuUsage();
    } while (found < expected);
    unsubscribe();
    return { totalMs: turns.reduce((sum, each) => sum + each), longestTurnMs: Math.max(...turns) };
  }
  return { sent, replaceText };
}

/** Measures the processor time of this thread, which doesn't depend on what else is running. */
async function measureEngine(): Promise<Figure[]> {
  const pastes: number[] = [];
  for (let round = 0; round < 40; round += 1) {
    // A new engine per round, so that no round finds results of an earlier one.
    pastes.push((await startEngine().replaceText(createTexts(10))).totalMs);
  }

  const { sent, replaceText } = startEngine();
  const long = createTexts(290);
  // Fills the engine before measuring; what this sends is left out through sentBefore.
  await replaceText(long);
  const sentBefore = sent.length;
  const undos: number[] = [];
  for (let round = 0; round < 9; round += 1) {
    // The new line contains no mistake and moves the other texts one place on, so they all get new
    // ids while their text stays the same.
    undos.push((await replaceText([`A new line ${round}.`, ...long])).longestTurnMs);
  }
  // If just the new line is sent each time, 9 paragraphs over 9 undos give 1.
  const sentPerUndo = (sent.length - sentBefore) / undos.length;
  // The first 10 of the 40 pastes are left out as warm-up, and the median is taken from the other
  // 30.
  return [
    duration('10 KB of new text, work in the page', median(pastes.slice(10)), 5),
    duration('Longest pause after an undo in a 290 KB mail', median(undos), 50),
    {
      figure: 'Paragraphs sent by this undo, of which one is new',
      value: String(sentPerUndo),
      aim: atMost(sentPerUndo, 1, 'paragraphs'),
    },
  ];
}

export const run = async (): Promise<Figure[]> => [
  ...(await measureEngine()),
  ...(await measureTyping()),
];
