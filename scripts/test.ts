// Runs every check, or only the tests under the given paths, and prints one summary line.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { stripVTControlCharacters } from 'node:util';

if (!process.stdout.isTTY) process.env.NO_COLOR = '1';
const filters = process.argv.slice(2);
const folder = mkdtempSync(join(tmpdir(), 'corvane-test-'));
const failed: string[] = [];
const counts = { passed: 0, failed: 0 };
/** Longer than a test takes that waits in vain at each of its tries. */
const maxSilenceMs = 13 * 60_000;

if (filters.length > 0) {
  process.env.VITE_SHORT_TEST_RUN = '1';
  report(filters, await runTests(filters));
} else {
  if ((await run('node', 'scripts/check.ts')) !== 0) failed.push('npm run check');
  // One level at a time: each of them fills the machine.
  for (const project of ['node', 'browser', 'e2e']) await testLevel(`--project=${project}`);
}

rmSync(folder, { recursive: true });
for (const command of failed) console.error(`Failed: ${command}`);
console.log(`${counts.passed} passed, ${counts.failed} failed`);
process.exitCode = failed.length > 0 ? 1 : 0;

/**
 * Among thousands of tests that run at the same time, a few can lose a race. Their files run once
 * more with the machine to themselves, which decides. More than a few have failed for a reason.
 */
async function testLevel(project: string): Promise<void> {
  const result = await runTests([project]);
  const { failedFiles, hungOutput } = result;
  if (hungOutput !== undefined) return finishHungRun(project, hungOutput);
  if (failedFiles.length === 0 || failedFiles.length > 5) return report([project], result);
  console.log(`Once more, by themselves: ${failedFiles.join(' ')}`);
  const again = await runTests([project, ...failedFiles]);
  report([project], { ...again, passed: result.passed + result.failed - again.failed });
}

/** Runs the files that a run hadn't passed when it hung. */
async function finishHungRun(project: string, output: string): Promise<void> {
  const passedFiles = [
    ...stripVTControlCharacters(output).matchAll(/✓ \|.+?\| (\S+) \((\d+) test/g),
  ].map(([, name, count]) => ({ name, count: Number(count) }));
  const passedNames = new Set(passedFiles.map(({ name }) => name));
  const remaining = (await listFiles(project)).filter((name) => !passedNames.has(name));
  counts.passed += passedFiles.reduce((sum, { count }) => sum + count, 0);
  console.log(`The run hung. Once more, by themselves: ${remaining.join(' ')}`);
  if (remaining.length > 0) report([project], await runTests([project, ...remaining]));
}

function report(options: readonly string[], result: RunResult): void {
  if (result.exitCode !== 0) failed.push(['vitest run', ...options].join(' '));
  counts.passed += result.passed;
  counts.failed += result.failed;
}

interface FileReport {
  name: string;
  status: string;
  assertionResults: { fullName: string; status: string; failureMessages?: string[] }[];
}

interface RunResult {
  exitCode: number | null;
  passed: number;
  failed: number;
  failedFiles: string[];
  /** What a run had written when it was ended because it hung. */
  hungOutput?: string;
}

async function runTests(options: readonly string[]): Promise<RunResult> {
  const file = join(folder, 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile=${file}`];
  const { exitCode, hungOutput } = await runWatched('vitest', 'run', ...options, ...reporters);
  if (!existsSync(file)) return { exitCode, passed: 0, failed: 0, failedFiles: [], hungOutput };
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(file, 'utf8'));
  rmSync(file);
  const files: FileReport[] = testResults;
  explainRetries(files);
  return {
    exitCode,
    passed: numPassedTests as number,
    failed: numFailedTests as number,
    failedFiles: files.filter(({ status }) => status === 'failed').map(({ name }) => name),
  };
}

/** A test that needed its retry is a bug, and the reporter doesn't say what went wrong at first. */
function explainRetries(files: readonly FileReport[]): void {
  for (const { name, assertionResults } of files) {
    for (const { fullName, status, failureMessages = [] } of assertionResults) {
      if (status !== 'passed' || failureMessages.length === 0) continue;
      console.log(`Needed a retry: ${fullName} (${relative('.', name)})`);
      for (const message of failureMessages) console.log(message.slice(0, 1500));
    }
  }
}

async function run(program: string, ...options: string[]): Promise<number | null> {
  const [exitCode] = await once(spawn(program, options, { stdio: 'inherit' }), 'close');
  return exitCode;
}

/**
 * Like `run`, but ends a run that has written nothing for long, as when a page has gone together with
 * its test and the test's time limit.
 */
async function runWatched(
  program: string,
  ...options: string[]
): Promise<Pick<RunResult, 'exitCode' | 'hungOutput'>> {
  const env = { ...process.env, ...(process.stdout.isTTY && { FORCE_COLOR: '1' }) };
  const child = spawn(program, options, { env, stdio: ['inherit', 'pipe', 'inherit'] });
  let output = '';
  let hasHung = false;
  const timer = setTimeout(() => {
    hasHung = true;
    child.kill('SIGKILL');
  }, maxSilenceMs);
  child.stdout.on('data', (part: Buffer) => {
    timer.refresh();
    output += part;
    process.stdout.write(part);
  });
  const [exitCode = null]: (number | null)[] = await once(child, 'exit');
  clearTimeout(timer);
  return { exitCode, hungOutput: hasHung ? output : undefined };
}

async function listFiles(project: string): Promise<string[]> {
  const list = join(folder, 'files.json');
  await run('vitest', 'list', '--filesOnly', project, `--json=${list}`);
  const files: { file: string }[] = JSON.parse(readFileSync(list, 'utf8'));
  return files.map(({ file }) => relative('.', file));
}
