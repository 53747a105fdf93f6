import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Runs every check and sums up in one line. */
const folder = mkdtempSync(join(tmpdir(), 'corvane-test-'));
const failed: string[] = [];
const counts = { passed: 0, failed: 0 };

await Promise.all([
  check('biome', 'check', '--error-on-warnings', '.'),
  check('tsc', '-p', 'tsconfig.node.json'),
  check('tsc', '-p', 'tsconfig.page.json'),
  check('tsc', '-p', 'tsconfig.browser-tests.json'),
]);
await test('node', 'browser');
// Whole applications, each with a browser of its own, have the machine for themselves.
await test('e2e');

rmSync(folder, { recursive: true });
for (const command of failed) console.error(`Failed: ${command}`);
console.log(`${counts.passed} passed, ${counts.failed} failed`);
process.exitCode = failed.length > 0 ? 1 : 0;

async function test(...projects: string[]): Promise<void> {
  const report = join(folder, `${projects.join('-')}.json`);
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile=${report}`];
  const chosen = projects.map((project) => `--project=${project}`);
  await check('vitest', 'run', ...chosen, ...reporters);
  const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
  counts.passed += numPassedTests;
  counts.failed += numFailedTests;
}

async function check(program: string, ...options: string[]): Promise<void> {
  const [exitCode] = await once(spawn(program, options, { stdio: 'inherit' }), 'close');
  if (exitCode !== 0) failed.push([program, ...options.slice(0, 3)].join(' '));
}
