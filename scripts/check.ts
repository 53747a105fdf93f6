// Types, lint and import boundaries, side by side. Prints only what is wrong.
import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';
import './writeContracts.ts';

const checks = [
  'biome check --error-on-warnings .',
  'node scripts/checkBoundaries.ts',
  ...['node', 'page', 'browser-tests', 'e2e'].map(
    // Checks again only what has changed since the last time.
    (name) =>
      `tsc -p tsconfig.${name}.json --incremental --tsBuildInfoFile node_modules/.cache/check/${name}.tsbuildinfo`,
  ),
];

/** The type checks share many files, and would repeat their errors. */
const shown = new Set<string>();

const results = await Promise.all(checks.map(run));
process.exitCode = results.every(Boolean) ? 0 : 1;

async function run(command: string): Promise<boolean> {
  const [program = '', ...options] = command.split(' ');
  const child = spawn(program, options, { stdio: ['ignore', 'pipe', 'pipe'] });
  const exit = new Promise((resolve) => child.on('close', resolve));
  const [output, errors, exitCode] = await Promise.all([
    text(child.stdout),
    text(child.stderr),
    exit,
  ]);
  if (exitCode !== 0) console.error(`${withoutShown(output + errors)}\nFailed: ${command}\n`);
  return exitCode === 0;
}

/** An error is a line with the indented ones below it. */
function withoutShown(output: string): string {
  const fresh = output
    .trimEnd()
    .split(/\n(?=\S)/)
    .filter((error) => !shown.has(error));
  for (const error of fresh) shown.add(error);
  return fresh.join('\n') || 'The errors above.';
}
