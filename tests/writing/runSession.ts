import type { Page } from 'playwright-core';
import { checkMail, checkStep, type History, remember } from './checkStep.ts';
import { createBody } from './createBody.ts';
import { createRandom } from './random.ts';
import type { Writing } from './readWriting.ts';
import { createStep, describeStep, perform, type Step } from './steps.ts';

export interface Session {
  blocks: readonly string[];
  steps: readonly Step[];
}

export interface Failure {
  problem: string;
  /** The steps up to the failure, each with the text after it. */
  report: string;
  stepCount: number;
}

export function createSession(seed: number, stepCount = 40): Session {
  const random = createRandom(seed);
  return {
    blocks: createBody(random, random.upTo(4)),
    steps: Array.from({ length: stepCount }, () => createStep(random)),
  };
}

function describe({ text, parts, selected }: Writing): string[] {
  const marks = selected.flatMap(([start, end]): [number, string][] =>
    start === end
      ? [[start, '|']]
      : [
          [start, '['],
          [end, ']'],
        ],
  );
  let marked = text;
  for (const [offset, mark] of marks.toSorted(([one], [other]) => other - one)) {
    marked = marked.slice(0, offset) + mark + marked.slice(offset);
  }
  return marked
    .split('\n')
    .map((line, index) => `      ${parts[index] ? `(${parts[index]}) ` : ''}${line}`);
}

/** The lines that a step has changed, also by moving the caret. */
function describeChange(before: Writing, after: Writing): string {
  const old = describe(before);
  const lines = describe(after);
  const start = lines.findIndex((line, index) => line !== old[index]);
  if (start < 0) return '      (nothing changes)';
  let end = 0;
  while (end < lines.length - start - 1 && old.at(-1 - end) === lines.at(-1 - end)) end++;
  return lines.slice(start, lines.length - end).join('\n');
}

/** Writes as the session says, and returns the first thing that goes wrong. */
export async function runSession(page: Page, session: Session): Promise<Failure | undefined> {
  const errors: Error[] = [];
  const noteError = (error: Error) => errors.push(error);
  page.on('pageerror', noteError);
  try {
    return await write(page, session, errors);
  } finally {
    page.off('pageerror', noteError);
  }
}

async function write(
  page: Page,
  session: Session,
  errors: readonly Error[],
): Promise<Failure | undefined> {
  const open = (html: string) => page.evaluate((body) => mountEditor(body, false), html);
  const read = () => page.evaluate(() => readWriting());
  const readSent = () => page.evaluate(() => readMail(editorHandle.getContent()));
  const source = session.blocks.join('') || '<div><br></div>';
  const report = [source];
  await open(source);
  let before = await read();
  report.push(...describe(before));
  const history: History = { texts: new Set() };
  async function fail(problem: string, stepCount: number): Promise<Failure> {
    report.push(await page.evaluate(() => editorHandle.getRoot().innerHTML));
    return { problem, report: report.join('\n'), stepCount };
  }

  const original = await page.evaluate((html) => readMail(html), source);
  if (withoutEmptyLines(before) !== withoutEmptyLines(original)) {
    return fail('open: text changed, moved, or belongs to another part', 0);
  }
  remember({ kind: 'save' }, before, before, history);

  for (const [index, step] of session.steps.entries()) {
    const stepCount = index + 1;
    // Nothing has been copied yet in this session.
    const isPaste = step.kind === 'press' && step.keys === 'Control+v';
    if (isPaste && history.clipboard === undefined) continue;
    try {
      if (!(await perform(page, step, before))) continue;
    } catch (error) {
      report.push(String(error));
      return fail(`${describeStep(step)} didn't work`, stepCount);
    }
    let after = await read();
    report.push(`  ${describeStep(step)}`, describeChange(before, after));
    const problem = errors[0]?.message ?? checkStep(step, before, after, history);
    if (problem) return fail(problem, stepCount);
    remember(step, before, after, history);
    if (step.kind === 'save' || step.kind === 'reopen') {
      const mailProblem = checkMail(after, await readSent());
      if (mailProblem) return fail(mailProblem, stepCount);
    }
    if (step.kind === 'reopen') {
      await open(await page.evaluate(() => editorHandle.getContent()));
      const reopened = await read();
      report.push(describeChange(after, reopened));
      const reopenProblem = checkMail(after, reopened);
      if (reopenProblem) return fail(`reopen: ${reopenProblem}`, stepCount);
      after = reopened;
      history.texts.clear();
      remember(step, after, after, history);
    }
    before = after;
  }
  const mailProblem = checkMail(before, await readSent());
  return mailProblem ? fail(mailProblem, session.steps.length) : undefined;
}

function withoutEmptyLines({ text, parts }: Pick<Writing, 'text' | 'parts'>): string {
  return text
    .split('\n')
    .map((line, index) => `${parts[index]}: ${line}`)
    .filter((line) => !line.endsWith(': '))
    .join('\n');
}

/** Leaves out whatever the failure happens without. */
export async function shrink(
  page: Page,
  session: Session,
  { problem, stepCount }: Failure,
): Promise<{ session: Session; failure: Failure | undefined }> {
  let smallest: Session = { ...session, steps: session.steps.slice(0, stepCount) };
  let failure: Failure | undefined;
  async function tryWith(candidate: Session): Promise<boolean> {
    const next = await runSession(page, candidate);
    if (next?.problem !== problem) return false;
    failure = next;
    smallest = { ...candidate, steps: candidate.steps.slice(0, next.stepCount) };
    return true;
  }
  if (!(await tryWith(smallest))) return { session, failure };
  for (const key of ['steps', 'blocks'] as const) {
    for (
      let size = Math.ceil(smallest[key].length / 2);
      size >= 1;
      size = size === 1 ? 0 : Math.ceil(size / 2)
    ) {
      for (let start = smallest[key].length - size; start > -size; start -= size) {
        const from = Math.max(0, start);
        const items = [...smallest[key].slice(0, from), ...smallest[key].slice(from + size)];
        if (items.length < smallest[key].length) await tryWith({ ...smallest, [key]: items });
      }
    }
  }
  return { session: smallest, failure };
}
