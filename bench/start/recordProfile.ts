// Records which functions of the main window's script run at a start, for `compileStartFunctions`.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startProfile } from '../../scripts/startProfile/compileStartFunctions.ts';
import { listFunctions } from '../../scripts/startProfile/startFunctions.ts';
import { findChromium } from '../../src/main/host/browser/findChromium.ts';
import { withDesktop } from '../support/withDesktop.ts';

const settleMs = 2000;

await withDesktop(async ({ inClient }) => {
  const folder = await mkdtemp(join(tmpdir(), 'start-profile-'));
  // Must happen before the first start, so that the browser loads exactly the text whose functions
  // are listed below.
  const code = removeCompileHint();
  const browser = join(folder, 'browser');
  // V8 puts the process id in place of `%p`, so that each process writes a log of its own. Inside
  // the sandbox, the page's process couldn't write one.
  const switches = `--no-sandbox "--js-flags=--log-function-events --logfile=${folder}/%p.log"`;
  // Stands in for the browser: it passes its arguments on and adds the switches.
  await writeFile(browser, `#!/bin/sh\nexec "${findChromium()}" "$@" ${switches}\n`, {
    mode: 0o755,
  });
  // The first start does more than all later ones.
  await inClient(async () => undefined, settleMs);
  await inClient(async () => undefined, settleMs, 0, { CHROMIUM_PATH: browser });

  const compiled = new Set<number>();
  for (const name of await readdir(folder)) {
    if (!name.endsWith('.log')) continue;
    const log = await readFile(join(folder, name), 'utf8');
    // The script's number is looked up in each log, since it holds for one process only. A log
    // without the main script gives undefined, and no line matches then.
    const script = /^script-details,(\d+),.*\/assets\/main-/m.exec(log)?.[1];
    // V8 normally compiles a function when it is first called, so the start position in such a
    // line marks one that ran.
    for (const [, start] of log.matchAll(RegExp(`^function,interpreter,${script},(\\d+),`, 'gm'))) {
      compiled.add(Number(start));
    }
  }
  await rm(folder, { recursive: true, force: true });

  const started = listFunctions(code).filter(({ start }) => compiled.has(start));
  // Sorted and without duplicates, so that the same set of functions gives the same file.
  const fingerprints = [...new Set(started.map(({ fingerprint }) => fingerprint))].sort();
  // Breaks only at spaces, after 99 characters at most. An empty list matches nothing and leaves
  // no lines.
  const lines = fingerprints.join(' ').match(/.{1,99}(?: |$)/g) ?? [];
  writeFileSync(startProfile, `${lines.map((line) => line.trim()).join('\n')}\n`);
  console.log(`A start runs ${started.length} functions.`);
});

/** Otherwise the functions of the last profile would be compiled, whether they run or not. */
function removeCompileHint(): string {
  const [file = ''] = globSync(`${process.env.CORVANE_BUILD_FOLDER}/dist/assets/main-*.js`);
  // The cleaned text is both written and returned, so the positions in the log and in the listing
  // agree.
  const code = readFileSync(file, 'utf8').replace(/^\/\/# functionsCalledOnLoad.*\n/, '');
  writeFileSync(file, code);
  return code;
}
