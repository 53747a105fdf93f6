import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseMailFile } from 'corvane-mime';
import { convertPlainTextToHtml } from 'corvane-utils';
import type { Page } from 'playwright-core';
import { type Failure, runSession } from './runSession.ts';
import type { Step } from './steps.ts';

const steps: readonly Step[] = [
  { kind: 'reopen' },
  { kind: 'press', keys: 'Control+End' },
  { kind: 'press', keys: 'Enter' },
  { kind: 'type', text: 'one' },
  { kind: 'reopen' },
];

async function readBody(file: string): Promise<string | undefined> {
  const content = readFileSync(file);
  if (!file.endsWith('.eml')) return content.toString();
  const mail = await parseMailFile(new Uint8Array(content));
  if (mail.isErr()) return undefined;
  const { body, isHtml } = mail.value;
  return isHtml ? body : `<div>${convertPlainTextToHtml(body)}</div>`;
}

/** Edits each mail file of a folder as new, and reports those that lose, double or move text. */
export async function openMails(page: Page, folder: string) {
  let count = 0;
  const failures: (Failure & { file: string })[] = [];
  for (const file of globSync('**/*.{eml,html}', { cwd: folder }).toSorted()) {
    const body = await readBody(join(folder, file));
    if (!body) continue;
    count++;
    const html = await page.evaluate((source) => makeEditable(source), body);
    const failure = await runSession(page, { blocks: [html], steps });
    if (failure) failures.push({ ...failure, file });
  }
  return { count, failures };
}
