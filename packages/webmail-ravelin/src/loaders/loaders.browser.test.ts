/*
 * Checks the script and image loaders with data URLs, so that most cases need no server. What
 * matters is when callers share one pending result and when a new attempt starts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DeferredMonitor } from '../deferred/DeferredMonitor.ts';
import { imageLoader } from './imageLoader.ts';
import { loadScript } from './loadScript.ts';

declare global {
  var loadedScripts: number | undefined;
}

/**
 * Each run adds one to a global counter, which shows how often the script was really executed.
 */
const script = 'data:text/javascript,globalThis.loadedScripts=(globalThis.loadedScripts??0)+1';

beforeEach(() => {
  globalThis.loadedScripts = 0;
});

test('loads a script once for all callers, and a failed one again', async () => {
  const first = loadScript(script);
  expect(loadScript(script)).toBe(first);
  await first;
  expect(globalThis.loadedScripts).toBe(1);
  await loadScript(script, { force: true });
  expect(globalThis.loadedScripts).toBe(2);

  // A data URL without a comma is invalid, so the script fails to load.
  const missing = loadScript('data:text/javascript;broken');
  await expect(missing).rejects.toBeUndefined();
  expect(loadScript('data:text/javascript;broken')).not.toBe(missing);
  expect(loadScript('').isRejected()).toBe(true);
});

test('a script that never arrives ends with a timeout, and can then be loaded', () => {
  // The scripts above have started it with a real timer.
  DeferredMonitor.clearTimer('DEFERRED_MONITOR');
  vi.useFakeTimers();
  // The script element never enters the document, so neither `load` nor `error` fires and just the
  // timeout can end the wait.
  const append = vi.spyOn(document.head, 'append').mockImplementation(() => undefined);
  try {
    const hanging = loadScript('/never.js');
    // Longer than the default timeout of 10 seconds.
    vi.advanceTimersByTime(11_000);
    let reason: unknown;
    hanging.otherwise((error) => {
      reason = error;
    });
    expect(reason).toEqual({ reason: 'TIMEOUT_REJECT' });
    expect(loadScript('/never.js')).not.toBe(hanging);
  } finally {
    // The second attempt is pending too; its timeout passes here, before the real timers return.
    vi.advanceTimersByTime(11_000);
    append.mockRestore();
    vi.useRealTimers();
  }
});

test('waits for an image, also for one that fails', async () => {
  const image = new Image();
  // This is not a readable image, so `error` fires, yet the wait resolves and `ravelinerror` tells
  // the difference.
  image.src = 'data:image/png;base64,broken';
  const wait = imageLoader.waitForComplete(image);
  expect(imageLoader.waitForComplete(image)).toBe(wait);
  await wait;
  expect(image).toMatchObject({ ravelinerror: 1, ravelincomplete: 1 });

  image.src = '/blank.gif';
  expect(imageLoader.waitForComplete(image).isRejected()).toBe(true);
});

test('reads an image file for a preview, unless it is too large', async () => {
  const file = new Blob(['x'], { type: 'image/png' });
  expect(await imageLoader.localLoad('a.png', 1, file)).toBe('data:image/png;base64,eA==');
  // The size is taken from the argument: 1e9 exceeds the limit although the blob holds one byte.
  await expect(imageLoader.localLoad('a.png', 1e9, file)).rejects.toEqual({
    reason: 'IMAGE_SIZE_LIMIT_REJECT',
  });
});
