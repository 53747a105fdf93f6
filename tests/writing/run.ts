// Writes mails at random, and reports each sequence of steps that loses, doubles or moves text, or
// sends another mail than the editor shows. `--minutes 60` says how long, `--seed 7` where to begin.
// `--mails folder` edits the mail files of a folder instead.
import { parseArgs } from 'node:util';
import { openMails } from './openMails.ts';
import { createSession, runSession, shrink } from './runSession.ts';
import { startWriting } from './startWriting.ts';

const { values } = parseArgs({
  options: {
    minutes: { type: 'string', default: '10' },
    seed: { type: 'string', default: '1' },
    sessions: { type: 'string', default: 'Infinity' },
    mails: { type: 'string' },
  },
});
const end = Date.now() + Number(values.minutes) * 60_000;
const first = Number(values.seed);
const last = first + Number(values.sessions);
/** How often each problem was seen. Only its first sequences are shrunk, which takes long. */
const problems = new Map<string, number>();

await using browser = await startWriting();
if (values.mails) await editMails(values.mails);
else await writeAtRandom();

async function editMails(folder: string): Promise<void> {
  const { count, failures } = await openMails(await browser.newPage(), folder);
  for (const { file, problem, report } of failures) console.log(`\n${file}: ${problem}\n${report}`);
  console.log(`\n${count} mails, ${failures.length} of them changed`);
  process.exitCode = failures.length > 0 ? 1 : 0;
}

async function writeAtRandom(): Promise<void> {
  let page = await browser.newPage();
  let seed = first;
  for (; seed < last && Date.now() < end; seed++) {
    // What earlier sessions have left behind must not count.
    if ((seed - first) % 50 === 49) {
      await page.close();
      page = await browser.newPage();
    }
    const session = createSession(seed);
    const failure = await runSession(page, session);
    if (!failure) continue;
    const count = (problems.get(failure.problem) ?? 0) + 1;
    problems.set(failure.problem, count);
    if (count > 2) {
      console.log(`\nSeed ${seed}: ${failure.problem}`);
      continue;
    }
    const shrunk = await shrink(page, session, failure);
    console.log(`\nSeed ${seed}: ${failure.problem}\n${(shrunk.failure ?? failure).report}`);
  }

  console.log(`\n${seed - first} sessions, from seed ${first} to ${seed - 1}`);
  for (const [problem, count] of problems) console.log(`${count} × ${problem}`);
  process.exitCode = problems.size > 0 ? 1 : 0;
}
