// Runs every check, or only the tests under the given paths, and prints one summary line.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

if (!process.stdout.isTTY) process.env.NO_COLOR = '1';
const filters = process.argv.slice(2);
const folder = mkdtempSync(join(tmpdir(), 'corvane-test-'));
const failed: string[] = [];
const counts = { passed: 0, failed: 0 };

if (filters.length > 0) {
  await test(filters);
} else {
  await Promise.all([
    check('biome', 'check', '--error-on-warnings', '.'),
    check('node', 'scripts/checkBoundaries.ts'),
    check('tsc', '-p', 'tsconfig.node.json'),
    check('tsc', '-p', 'tsconfig.page.json'),
    check('tsc', '-p', 'tsconfig.browser-tests.json'),
    check('tsc', '-p', 'tsconfig.e2e.json'),
  ]);
  // One level at a time: each of them fills the machine.
  for (const project of ['node', 'browser', 'e2e']) await test([`--project=${project}`]);
}

rmSync(folder, { recursive: true });
for (const command of failed) console.error(`Failed: ${command}`);
console.log(`${counts.passed} passed, ${counts.failed} failed`);
process.exitCode = failed.length > 0 ? 1 : 0;

async function test(options: string[]): Promise<void> {
  const report = join(folder, 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile=${report}`];
  await check('vitest', 'run', ...options, ...reporters);
  if (!existsSync(report)) return;
  const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
  rmSync(report);
  counts.passed += numPassedTests;
  counts.failed += numFailedTests;
}

async function check(program: string, ...options: string[]): Promise<void> {
  const [exitCode] = await once(spawn(program, options, { stdio: 'inherit' }), 'close');
  if (exitCode !== 0) failed.push([program, ...options.slice(0, 2)].join(' '));
}
