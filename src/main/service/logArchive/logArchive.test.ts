/*
 * Checks the redaction on single lines, then builds archives from real temporary directories and
 * unzips or measures the result. The helper sets the modification times itself, because the
 * builder picks files by age.
 */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { buildLogsArchive, buildLogsArchiveWithinBudget } from './buildLogsArchive.ts';
import { redactLogContent } from './redactLogContent.ts';

/** The first file is the oldest. */
function logsOf(files: Record<string, string>): string {
  const directory = mkdtempSync(join(tmpdir(), 'logs-'));
  onTestFinished(() => rmSync(directory, { recursive: true }));
  for (const [index, [name, content]] of Object.entries(files).entries()) {
    writeFileSync(join(directory, name), content);
    // Files written in quick succession could share a time; seconds 1, 2, 3 and so on make the
    // order certain.
    utimesSync(join(directory, name), index + 1, index + 1);
  }
  return directory;
}

const secret = 'Zx9-k3Jq_77aB.c/D+eF0gH1';

it.each([
  `Authorization: Bearer ${secret}`,
  `GET /a?accessToken=${secret}&b=1`,
  `GET corvanedesktop://signedIn?code=${secret}`,
  `body: refresh_token=${secret}&x`,
  JSON.stringify({ refreshToken: secret, password: `two words ${secret}` }),
  JSON.stringify({ body: JSON.stringify({ access_token: secret }) }),
  `{ csrfToken: '${secret}' }`,
  `cookie: a=1; session=${secret}`,
  `${secret}"} was cut off from its label`,
  `rer ${secret}`,
])('redacts %s', (line) => {
  const redacted = redactLogContent(Buffer.from(line)).toString();
  expect(redacted).toContain('[redacted]');
  // Looking for the end of the secret catches a rule that stops at one of its punctuation marks
  // and masks only the beginning.
  expect(redacted).not.toContain(secret.slice(-6));
});

it('leaves ordinary lines as they are', () => {
  const line =
    '[2026-01-02T03:04:05.678Z] [info] (main.auth) [tokenRecovery] Tomás failed. code: TIMEOUT\n';
  // The accented letter takes two bytes in UTF-8 and has to survive the round trip through
  // Latin-1.
  expect(redactLogContent(Buffer.from(line)).toString()).toBe(line);
});

it('packs the tails of the newest files, and names the ones it left out', async () => {
  const archive = unwrap(
    await buildLogsArchive(logsOf({ old: 'x', new: '0123456789', empty: '' }), 4),
  );
  // The newest file is empty and uses no budget. The next gives its last 4 bytes, and with its
  // header of 19 the total is 23, so the oldest is not opened.
  const text = '\n\n===== new =====\n\n6789';
  expect(gunzipSync(archive.content).toString()).toBe(text);
  expect(archive).toMatchObject({
    rawBytes: text.length,
    issues: [{ code: 'DESKTOP_COLLECT_LOGS_EMPTY' }],
  });
});

// An empty file leaves an issue behind, which an empty directory doesn't, hence the different
// reasons. Gzip's own header and trailer take 18 bytes, so nothing fits into 5.
it.each([
  [{}, 100, 'no readable log files'],
  [{ a: '' }, 100, 'no readable log files because log IO failed'],
  [{ a: 'text' }, 0, 'diagnostic logs omitted: no attachment budget remains'],
  [{ a: 'text' }, 5, expect.stringMatching(/gzip size \d+ exceeds remaining attachment budget 5$/)],
])('omits the logs %o with a budget of %i', async (files, budget, reason) => {
  expect((await buildLogsArchiveWithinBudget(logsOf(files), budget)).value).toMatchObject({
    reason,
  });
});

it('trims to the attachment budget, and says so', async () => {
  // Random digits compress evenly, which makes the scaled size predictable. The breaks after eight
  // characters keep the redaction from taking them for a long token.
  const lines = randomBytes(300_000).toString('hex').replaceAll(/.{8}/g, '$& \n');
  const { content, issues } = unwrap(
    await buildLogsArchiveWithinBudget(logsOf({ a: lines }), 10_000),
  );
  expect(content.length).toBeLessThanOrEqual(10_000);
  // The margin of a tenth aims at about 9,000 bytes; far less would mean that too much was cut.
  expect(content.length).toBeGreaterThan(8000);
  expect(issues).toMatchObject([
    { reason: 'diagnostic logs were trimmed to fit attachment size limit' },
  ]);
});
