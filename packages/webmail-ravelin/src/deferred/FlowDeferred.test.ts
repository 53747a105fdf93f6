/*
 * Checks the order, replacement and disposal rules of FlowDeferred on a bare class that implements
 * it. The tests settle the deferreds by hand, so the expectations follow without awaiting
 * anything.
 */
import { expect, test, vi } from 'vitest';
import { createClass } from '../class/createClass.ts';
import { Deferred } from './Deferred.ts';
import { FlowDeferred } from './FlowDeferred.ts';

class Owner extends createClass({ Implements: [FlowDeferred] }) {}

test('steps of a flow run one after another, also after a failure', () => {
  const owner = new Owner();
  const first = new Deferred<string>();
  const steps: unknown[] = [];
  owner.createFlowDeferred(() => first, 'save');
  owner.createFlowDeferred((previous) => void steps.push(previous), 'save');
  // Without a key this step joins the common flow, which is still empty, so it runs at once. The
  // second save step waits for the first, which is why it comes last in the list.
  owner.createFlowDeferred(() => void steps.push('another flow'));
  first.reject('offline');
  expect(steps).toEqual(['another flow', 'offline']);
});

test('only the latest request counts', () => {
  const owner = new Owner();
  const [older, newer] = [new Deferred(), new Deferred()];
  const reason = vi.fn();
  older.otherwise(reason);
  owner.processSingleDeferred(older, 'search');
  owner.processSingleDeferred(newer, 'search');
  expect(reason).toHaveBeenCalledWith({ reason: 'SINGLE_REJECT' });
  expect(newer.isFulfilled()).toBe(false);
});

test('no step runs on a disposed object', () => {
  const owner = new Owner();
  const step = vi.fn();
  // The shared work goes on, whoever waits for it.
  const running = new Deferred({ cfg_disable_cancel: true });
  owner.createFlowDeferred(() => running);
  const waiting = owner.createFlowDeferred(step);
  owner.dispose();
  // The running work ignores cancelling, so its result still arrives after the disposal and must
  // not start the waiting step.
  running.resolve();
  owner.createFlowDeferred(step);
  expect([waiting.isRejected(), step.mock.calls.length]).toEqual([true, 0]);
});
