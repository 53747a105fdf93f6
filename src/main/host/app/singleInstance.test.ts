/*
 * Claims one folder repeatedly within a single process to check both time limits of a later start.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { claimDataFolder } from './singleInstance.ts';

it('waits longer for a process that is still starting than for one that does not respond', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'instance-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const start = { arguments: ['mailto:ann@x.example'], workingDirectory: '/' };
  const timeouts = { silentMs: 1000, busyMs: 60_000 };
  const claim = await claimDataFolder(folder, start);
  // 1500 ms lies beyond the silent limit of 1000 but within the busy one, so the start is handed
  // over only if refusals count as responses.
  const readyAt = Date.now() + 1500;
  const offered = vi.fn(() => Date.now() > readyAt);
  claim?.onLaterStart(offered);
  expect(await claimDataFolder(folder, start, timeouts)).toBeUndefined();
  expect(offered).toHaveBeenLastCalledWith(start);

  // The first claim still holds the lock but can't be reached any more, so the silent limit
  // applies.
  await rm(join(folder, 'instance.socket'));
  await expect(claimDataFolder(folder, start, timeouts)).rejects.toThrow('does not respond');
});
