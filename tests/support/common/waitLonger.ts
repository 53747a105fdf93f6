import { vi } from 'vitest';

/** `vi.waitFor` gives up after a second, which is short on a busy machine. */
const timeout = import.meta.env.VITE_SHORT_TEST_RUN ? 15_000 : 60_000;
const { waitFor, waitUntil } = vi;

vi.waitFor = (callback, options) => waitFor(callback, withTimeout(options));
vi.waitUntil = (callback, options) => waitUntil(callback, withTimeout(options));

function withTimeout(options: Parameters<typeof waitFor>[1] = {}) {
  return typeof options === 'number' ? options : { timeout, ...options };
}
