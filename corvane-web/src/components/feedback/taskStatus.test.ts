import type { TFunction } from 'i18next';
import { expect, it } from 'vitest';
import {
  type COTaskValue,
  createGetCOTaskProgressPercentFunc,
  createGetCOTaskStatusFunc,
} from './taskStatus.ts';

const t = ((key: string, values: object) =>
  `${key.replace(/^.*\.(operation|errorCode)\./, '')} ${JSON.stringify(values)}`) as TFunction;

const task = (phase: COTaskValue['taskResult']['phase'], rest: Partial<COTaskValue> = {}) => ({
  taskStatus: 'Running',
  taskResult: { phase },
  ...rest,
});

const half = { total: 200, done: 100 };
const quarter = { total: 200, done: 50 };
const failed = { error: { code: 'X', reason: 'no', message: 'Server busy.', traceId: 'abcdefgh' } };

it.each([
  [task('Init', half), 0, 0, 'collection {"actionDesc":"Trust"}'],
  [task('Collecting', quarter), 5, 0, 'collection {"actionDesc":"Trust"}'],
  [task('Collecting', { done: 37 }), 0, 0, 'collection.sessions {"count":37}'],
  [task('Collecting', { total: 0, done: 0 }), 0, 0, 'collection {"actionDesc":"Trust"}'],
  [task('Collecting', { taskStatus: 'Done' }), 20, 0, 'finish {"actionDesc":"Trust"}'],
  [task('Operating', quarter), 40, 25, 'process {"actionDesc":"Trust"}'],
  [task('Operating', { total: 0, done: 0 }), 20, 0, 'process {"actionDesc":"Trust"}'],
  [task('Operating', { taskStatus: 'Done' }), 100, 100, 'finish {"actionDesc":"Trust"}'],
  [
    task('Operating', { taskStatus: 'Done', ...failed }),
    100,
    100,
    'error {"actionDesc":"Trust"} Server busy. suffix {"code":"X"}',
  ],
])('task %j stands at %i %% (%i %% without collecting): %s', (value, percent, plain, text) => {
  expect(createGetCOTaskProgressPercentFunc()(value)).toBe(percent);
  expect(createGetCOTaskProgressPercentFunc({ noCollectionPhase: true })(value)).toBe(plain);
  expect(
    createGetCOTaskStatusFunc({ operateDesc: 'Trust', noCollectionPhase: false, t })(value),
  ).toBe(text);
});

it('does not mention collecting for a task with a given list of mails', () => {
  const status = createGetCOTaskStatusFunc({ operateDesc: 'Trust', noCollectionPhase: true, t });
  expect(status(task('Collecting', { done: 3 }))).toBe('process {"actionDesc":"Trust"}');
});
