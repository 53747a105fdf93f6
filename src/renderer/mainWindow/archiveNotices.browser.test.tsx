import { deserializeResult } from 'corvane-err-utils';
import { sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { norvo } from '../norvo.ts';

it('tells a user who reads mail that an export has paused, and leads to it', async () => {
  const { backend } = await renderMainWindow();
  const failure = { status: 429 };
  await backend.control.failNext({ request: '/v1/mail/detail', failure, times: 1000 });
  const started = await norvo.mailExport.createAndStartExport({
    taskName: 'Archive',
    email: sampleEmail,
    source: { type: 'account' },
    endTimeExclusive: Date.now(),
    storageDirectory: await backend.getUserRootPath(),
  });
  unwrap(deserializeResult(started));
  const notice = page.getByText(/^The export “Archive” has paused/);
  await expect.element(notice, { timeout: 10_000 }).toBeVisible();
  await page.getByRole('button', { name: 'Show', exact: true }).click();
  await expect.element(page.getByText('Paused', { exact: true })).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

it('tells a user who reads mail that an import has failed, and leads to the reason', async () => {
  const { backend } = await renderMainWindow();
  // A folder is no PST file.
  const filePath = await backend.getUserRootPath();
  unwrap(deserializeResult(await norvo.pstDataSource.importMailboxFromPST({ filePath })));
  const notice = page.getByText(/^Import PST file: failed/);
  await expect.element(notice).toBeVisible();
  await page.getByRole('button', { name: 'Show', exact: true }).click();
  await expect.element(page.getByText('Not imported')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

it('names the mailboxes whose import the last end has stopped, and leads to them', async () => {
  const { backend } = await renderMainWindow();
  backend.emit('pstDataSource', 'pstImportsInterrupted', ['Archive']);
  const notice = page.getByText(/^Import PST file: the application closed.*“Archive”/);
  await expect.element(notice).toBeVisible();
  await page.getByRole('button', { name: 'Show', exact: true }).click();
  await expect.element(page.getByText('No imported mailboxes')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});
