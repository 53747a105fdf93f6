import { expect, it, onTestFinished, vi } from 'vitest';
import { LoadRetries, retryFailedLoads } from './LoadRetries.ts';

it('repeats a failed load once, also after two that overlapped, and none that outlasts its model', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const retries = new LoadRetries();
  const load = vi.fn();
  const failed = { isMissing: true, wasAwaited: false };
  retries.end(load, failed);
  retries.end(load, failed);
  vi.runAllTimers();
  expect(load).toHaveBeenCalledOnce();

  retries.dispose();
  retries.end(load, failed);
  vi.runAllTimers();
  retryFailedLoads();
  expect(load).toHaveBeenCalledOnce();
});
