/*
 * Runs `requestWithRetry` through a table of preparations and request results. A case lists what
 * the first preparation gives and what the request answers, one result after the other. It then
 * expects the values the request was called with and the final value or error code.
 */
import { err, ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import { requestWithRetry } from './index.ts';

const failure = (code: string) => err({ code, reason: code });

it.each([
  {
    name: 'prepares anew when the preparation failed, and repeats no success',
    prepare: failure('first'),
    results: [ok('done')],
    calls: ['renewed'],
    response: 'done',
  },
  {
    name: 'ends with the failed preparation when another try makes no sense',
    prepare: failure('final'),
    // The second preparation would succeed here, so the empty list of calls shows that it was not
    // even tried.
    shouldRetryPrepare: () => false,
    results: [],
    calls: [],
    response: 'final',
  },
  {
    name: 'sends at most twice, whatever the hints say',
    prepare: ok('token'),
    results: [failure('one'), failure('two'), ok('three')],
    calls: ['token', 'renewed'],
    response: 'two',
  },
  {
    name: 'repeats nothing without a hint',
    prepare: ok('token'),
    shouldRetry: false,
    results: [failure('one')],
    calls: ['token'],
    response: 'one',
  },
  {
    name: 'answers the request’s failure when the second preparation fails',
    prepare: ok('token'),
    prepareOnRetry: failure('renewal'),
    results: [failure('one')],
    calls: ['token'],
    response: 'one',
  },
  {
    name: 'or the failure of the preparation when asked to',
    prepare: ok('token'),
    prepareOnRetry: failure('renewal'),
    returnRefreshError: true,
    results: [failure('one')],
    calls: ['token'],
    response: 'renewal',
  },
])('$name', async ({ prepare, prepareOnRetry, results, calls, response, ...rest }) => {
  // `shouldRetry` belongs to the request's answer and not to the options, so it is taken out
  // before the rest is passed on.
  const { shouldRetry = true, ...options } = rest;
  // A copy, because `shift` uses the list up. A call too many gets the failure 'asked too often'.
  const remaining = [...results];
  const request = vi.fn(async (_prepared: string) => ({
    result: remaining.shift() ?? failure('asked too often'),
    shouldRetry,
  }));
  const outcome = await requestWithRetry({
    prepare: async () => prepare,
    prepareOnRetry: async () => prepareOnRetry ?? ok('renewed'),
    request,
    ...options,
  });
  expect(request.mock.calls.flat()).toEqual(calls);
  expect(outcome.isOk() ? outcome.value : outcome.value.code).toBe(response);
});
