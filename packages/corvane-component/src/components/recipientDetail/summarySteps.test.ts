import { expect, it } from 'vitest';
import { growData, type SummaryData, shrinkData } from './summarySteps.ts';

const counts = ({ displayToCount, displayCcCount, displayBccCount }: SummaryData) =>
  [displayToCount, displayCcCount, displayBccCount].join('');

function walk(data: SummaryData, step: (data: SummaryData) => SummaryData | undefined): string[] {
  const next = step(data);
  return next ? [counts(next), ...walk(next, step)] : [];
}

it('walks one chain in both directions', () => {
  const minimums = { toCount: 1, ccCount: 1, bccCount: 1 };
  const lists = { to: [1, 2, 3], cc: [1, 2], bcc: [1, 2] };
  const all = { displayToCount: 3, displayCcCount: 2, displayBccCount: 2 };
  const least = { displayToCount: 1, displayCcCount: 1, displayBccCount: 1 };
  expect(walk(all, (data) => shrinkData(data, minimums))).toEqual(['321', '311', '211', '111']);
  expect(walk(least, (data) => growData(data, lists))).toEqual(['211', '311', '321', '322']);
});
