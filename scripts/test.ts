import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Runs every check: lint and types beside the tests, and sums up in one line. */
const folder = mkdtempSync(join(tmpdir(), 'corvane-test-'));
const report = join(folder, 'report.json');

const checks = [
  ['biome', 'check', '--error-on-warnings', '.'],
  ['tsc', '-p', 'tsconfig.node.json'],
  ['tsc', '-p', 'tsconfig.page.json'],
  ['tsc', '-p', 'tsconfig.browser-tests.json'],
  ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile=${report}`],
] as const;

const failed: string[] = [];
await Promise.all(
  checks.map(async (check) => {
    if ((await end(spawn(check[0], check.slice(1), { stdio: 'inherit' }))) !== 0) {
      failed.push(check.slice(0, 3).join(' '));
    }
  }),
);

const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
rmSync(folder, { recursive: true });
for (const check of failed) console.error(`Failed: ${check}`);
console.log(`${numPassedTests} passed, ${numFailedTests} failed`);
process.exitCode = failed.length > 0 ? 1 : 0;

function end(child: ChildProcess): Promise<number | null> {
  return new Promise((resolve, reject) => child.on('close', resolve).on('error', reject));
}
