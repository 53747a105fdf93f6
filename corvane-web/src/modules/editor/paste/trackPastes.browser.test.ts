import type { BeforePasteEvent, PluginEvent } from 'roosterjs-content-model-types';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createPendingUploads } from '../core/pendingUploads.ts';
import { trackPastes } from './trackPastes.ts';

/** `onPaste` stands in for the core, which applies a paste with `apply`. */
function startTracking(onPaste: (apply: () => void) => void) {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const root = document.createElement('div');
  const uploads = createPendingUploads();
  let emit: (event: PluginEvent) => void = () => expect.unreachable();
  const apply = () => emit({ eventType: 'beforePaste' } as BeforePasteEvent);
  root.addEventListener('paste', (event) => {
    event.preventDefault();
    onPaste(apply);
  });
  trackPastes({
    root,
    signal: new AbortController().signal,
    uploads,
    onPluginEvent(listener) {
      emit = listener;
    },
  });
  const paste = () => root.dispatchEvent(new Event('paste', { cancelable: true }));
  return { uploads, paste, apply };
}

it('waits no longer for a paste because an earlier one failed', async () => {
  const { uploads, paste, apply } = startTracking(() => undefined);
  paste();
  await vi.advanceTimersByTimeAsync(29_000);
  expect(uploads.isPending()).toBe(true);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(uploads.isPending()).toBe(false);

  paste();
  expect(uploads.isPending()).toBe(true);
  apply();
  await vi.advanceTimersByTimeAsync(0);
  expect(uploads.isPending()).toBe(false);
});

it('waits for no paste that is applied at once, as that of an empty clipboard', async () => {
  const { uploads, paste } = startTracking((apply) => apply());
  paste();
  await vi.advanceTimersByTimeAsync(0);
  expect(uploads.isPending()).toBe(false);
});
