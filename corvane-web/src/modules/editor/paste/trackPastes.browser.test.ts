import type { BeforePasteEvent, PluginEvent } from 'roosterjs-content-model-types';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createPendingUploads } from '../core/pendingUploads.ts';
import { trackPastes } from './trackPastes.ts';

it('waits no longer for a paste because an earlier one failed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const root = document.createElement('div');
  root.addEventListener('paste', (event) => event.preventDefault());
  const uploads = createPendingUploads();
  let emit: (event: PluginEvent) => void = () => expect.unreachable();
  trackPastes({
    root,
    signal: new AbortController().signal,
    uploads,
    onPluginEvent(listener) {
      emit = listener;
    },
  });
  const paste = () => root.dispatchEvent(new Event('paste', { cancelable: true }));

  paste();
  await vi.advanceTimersByTimeAsync(29_000);
  expect(uploads.isPending()).toBe(true);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(uploads.isPending()).toBe(false);

  paste();
  expect(uploads.isPending()).toBe(true);
  emit({ eventType: 'beforePaste' } as BeforePasteEvent);
  await vi.advanceTimersByTimeAsync(0);
  expect(uploads.isPending()).toBe(false);
});
