/*
 * Runs one random session per seed and fails if it ends with problems. The results go into the
 * test's meta before the expectation, so that they reach the JSON report of a failed session, too.
 */
import { expect, it } from 'vitest';
import { runSession } from './runSession.tsx';

declare module 'vitest' {
  interface TaskMeta {
    stepCount?: number;
    failedDragCount?: number;
    problems?: string[];
    report?: string;
  }
}

/** Set by `run.ts`. */
const {
  VITE_IMPATIENCE_SEED: firstSeed = '1',
  VITE_IMPATIENCE_SESSIONS: sessionCount = '2',
  VITE_IMPATIENCE_STEPS: stepCount = '10',
  VITE_IMPATIENCE_END: end = 'Infinity',
} = import.meta.env;
/**
 * First seed 21 and three sessions give 21, 22 and 23.
 */
const seeds = Array.from({ length: Number(sessionCount) }, (_, at) => Number(firstSeed) + at);

const timeout = 180_000;

it.for(seeds)('does what an impatient user meant, seed %i', { timeout }, async (seed, context) => {
  if (Date.now() > Number(end)) context.skip();
  const { problems, report, ...counts } = await runSession(seed, Number(stepCount));
  Object.assign(context.task.meta, { ...counts, problems, report });
  expect(problems, report).toEqual([]);
});
