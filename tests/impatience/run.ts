// Works in the main window at random, on a bad connection, and reports each session after which the
// service, the screen and what the user meant don't agree. `--minutes 60` says how long, `--seed 7`
// where to begin, and `--report` shows the steps of sessions without a fault, too.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';

const { values } = parseArgs({
  options: {
    minutes: { type: 'string', default: '10' },
    seed: { type: 'string', default: '1' },
    sessions: { type: 'string', default: 'Infinity' },
    steps: { type: 'string', default: '40' },
    report: { type: 'boolean', default: false },
  },
});
/**
 * Handed to each child process as well, where sessions that would start after this moment are
 * skipped.
 */
const end = Date.now() + Number(values.minutes) * 60_000;
const first = Number(values.seed);
/**
 * By default this is Infinity, so that only the time ends the loop.
 */
const last = first + Number(values.sessions);
/** What earlier sessions have left behind in the browser must not count. */
const sessionsPerBrowser = 20;

/**
 * The part of an entry in the JSON report that is used here; `meta` is what the test has assigned.
 */
interface SessionReport {
  title: string;
  status: string;
  failureMessages: string[];
  meta: { stepCount?: number; failedDragCount?: number; problems?: string[]; report?: string };
}

/**
 * Runs one batch in a Vitest process of its own. Its standard output is ignored, so the results
 * come back through a file in a temporary folder.
 */
async function runSessions(seed: number, count: number): Promise<SessionReport[]> {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-impatience-'));
  const file = join(folder, 'report.json');
  const child = spawn(
    'vitest',
    [
      ...['run', '--project=browser', 'tests/impatience', '--silent'],
      ...['--reporter=json', `--outputFile=${file}`],
    ],
    {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: {
        ...process.env,
        VITE_SHORT_TEST_RUN: '1',
        VITE_IMPATIENCE_SEED: String(seed),
        VITE_IMPATIENCE_SESSIONS: String(count),
        VITE_IMPATIENCE_STEPS: values.steps,
        VITE_IMPATIENCE_END: String(end),
      },
    },
  );
  // The exit code isn't looked at, since a failed session is an expected result and the report
  // tells which one it was.
  await once(child, 'exit');
  // If the process ended before it wrote a report, the list is empty and the loop below says so.
  const reports: SessionReport[] = existsSync(file)
    ? JSON.parse(readFileSync(file, 'utf8')).testResults[0].assertionResults
    : [];
  rmSync(folder, { recursive: true });
  // Leaves out skipped sessions, which did nothing and would inflate the count.
  return reports.filter(({ status }) => status === 'passed' || status === 'failed');
}

const total = { sessions: 0, steps: 0, failed: 0, failedDrags: 0 };
// From seed 1 with `--sessions 30`, `last` is 31: the first batch has seeds 1 to 20, the second
// the remaining ten from 21. The time is checked between batches here, and before each session in
// the test.
for (let seed = first; seed < last && Date.now() < end; seed += sessionsPerBrowser) {
  const reports = await runSessions(seed, Math.min(sessionsPerBrowser, last - seed));
  if (reports.length === 0) console.log(`\nThe run from seed ${seed} has no report.`);
  for (const { title, status, meta, failureMessages } of reports) {
    total.sessions++;
    total.steps += meta.stepCount ?? 0;
    total.failedDrags += meta.failedDragCount ?? 0;
    if (status === 'passed') {
      if (values.report) console.log(`\n${title}:\n${meta.report}`);
      continue;
    }
    total.failed++;
    console.log(`\n${title}: ${meta.problems?.join('; ') ?? ''}\n${failureMessages.join('\n')}`);
  }
  const { sessions, steps, failed, failedDrags } = total;
  const time = new Date().toLocaleTimeString();
  console.log(
    `${time}: ${sessions} sessions, ${steps} steps, ${failed} failed; ${failedDrags} drags never began`,
  );
}
// A run without a single session fails too, because it has checked nothing.
process.exitCode = total.failed > 0 || total.sessions === 0 ? 1 : 0;
