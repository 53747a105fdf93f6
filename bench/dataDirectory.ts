import { execFileSync } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { scanUserDataDirectorySummary } from '../src/main/service/userData/migration/directorySummary.ts';
import { removeLeftovers } from '../src/main/service/userData/migration/leftovers.ts';
import { moveUserData } from '../src/main/service/userData/migration/moveUserData.ts';
import { createUserDataLocationStore } from '../src/main/service/userData/userDataLocation.ts';
import { atMost, type Figure } from './support/figure.ts';

export const name = 'Data directory';

const directories = 40;
const filesPerDirectory = 500;
const smallFile = Buffer.alloc(20_000, 1);
const database = Buffer.alloc(600_000_000, 2);

export async function run(): Promise<Figure[]> {
  const home = await mkdtemp(join(tmpdir(), 'bench-data-'));
  const sourcePath = join(home, 'source');
  const targetPath = join(home, 'CorvaneData');
  const location = createUserDataLocationStore({
    userDataMigrationSystemDir: join(home, 'system'),
    defaultUserDataPath: sourcePath,
  });
  for (let number = 0; number < directories; number += 1) {
    const directory = join(sourcePath, `cache/${number}`);
    await mkdir(directory, { recursive: true });
    const names = Array.from({ length: filesPerDirectory }, (_, file) => String(file));
    await Promise.all(names.map((file) => writeFile(join(directory, file), smallFile)));
  }
  await writeFile(join(sourcePath, 'mail.db'), database);

  const plainCopy = await time(async () => {
    execFileSync('cp', ['-r', sourcePath, join(home, 'copy')]);
    execFileSync('sync', ['-f', join(home, 'copy')]);
  });
  const holds = monitorEventLoopDelay({ resolution: 5 });
  holds.enable();
  await scanUserDataDirectorySummary(sourcePath);
  const longestHoldOfScan = holds.max;
  const move = await time(async () => {
    const moved = await moveUserData({
      migration: { operationId: 'bench', sourcePath, targetPath },
      location,
      isCancellationRequested: async () => false,
      onProgress: () => undefined,
    });
    if (moved.isErr()) throw new Error(moved.value.reason);
  });
  holds.reset();
  await removeLeftovers(location, targetPath);
  const longestHold = Math.max(longestHoldOfScan, holds.max) / 1e6;
  await rm(home, { recursive: true });
  return [
    {
      figure: 'Move of 1 GB in 20,000 files, checked, beside a plain copy',
      value: `${(move / 1000).toFixed(1)} s, ${(move / plainCopy).toFixed(1)} times`,
      aim: atMost(move / 1000, 24, 's'),
    },
    {
      figure: 'Longest hold of the application while it counts and removes them',
      value: `${longestHold.toFixed()} ms`,
      aim: atMost(longestHold, 50, 'ms'),
    },
  ];
}

async function time(operation: () => Promise<void>): Promise<number> {
  const start = performance.now();
  await operation();
  return performance.now() - start;
}
