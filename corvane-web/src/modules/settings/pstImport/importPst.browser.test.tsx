import { ok, serializeResult } from 'corvane-err-utils';
import { connectTestBackend } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ImportPSTSetting } from './ImportPSTSetting.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = () => page.getByRole('dialog');
const respond = (value: unknown) => () => serializeResult(ok(value));

async function renderPage() {
  const backend = await connectTestBackend();
  const path = await backend.writePstFile('Archive.pst', { Inbox: [{ subject: 'Hello' }] });
  backend.handle('pstDataSource.selectPSTFile', respond({ path, name: 'Archive.pst', size: 1 }));
  return renderFeature(<ImportPSTSetting />, { backend });
}

async function chooseFile() {
  await button('Import PST file').click();
  await button('Browse…').click();
  await expect.element(dialog().getByLabelText('Mailbox name')).toHaveValue('Archive');
}

it('imports, renames and removes a mailbox', async () => {
  const { container } = await renderPage();
  await chooseFile();
  await button('Import').click();
  const imported = page.getByRole('cell', { name: 'Imported', exact: true });
  await expect.element(imported).toBeVisible();
  expect(await findAccessibilityFaults(container)).toEqual([]);

  await button('Rename').click();
  await dialog().getByLabelText('Mailbox name').fill('R&D <2019>');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('rowheader', { name: 'R&D <2019>' })).toBeVisible();

  await button('Remove').click();
  await expect.element(dialog().getByText(/Remove the mailbox “R&D <2019>”/)).toBeVisible();
  await dialog().getByRole('button', { name: 'Remove' }).click();
  await expect.element(page.getByText('No imported mailboxes')).toBeVisible();
});

it('forgets the chosen file when the dialog is cancelled', async () => {
  const { backend } = await renderPage();
  await chooseFile();
  await button('Cancel').click();
  await button('Import PST file').click();
  await expect.element(dialog().getByLabelText('PST file')).toHaveValue('');
  await button('Import').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(backend.callsOf('pstDataSource.importMailboxFromPST')).toEqual([]);
});

it('shows the progress of a running import, cancels it, and explains failed and damaged ones', async () => {
  const list = [
    { id: '4', name: 'Holey', status: 'imported', damagedMailCount: 2 },
    { id: '5', name: 'Running', status: 'importing' },
    { id: '6', name: 'Cut', status: 'failed', errorCode: 'PARSE_PST_FILE_DAMAGED' },
    { id: '7', name: 'Big', status: 'failed', errorCode: 'DESKTOP_DB_TYPEORM_ERROR:SQLITE_FULL' },
  ];
  const bridge = { 'pstDataSource.getMailboxList': respond(list) };
  const { backend } = await renderFeature(<ImportPSTSetting />, { bridge });
  await expect.element(page.getByText(/The file is damaged/)).toBeVisible();
  await expect.element(page.getByText(/enough free space/)).toBeVisible();
  await expect.element(page.getByText(/2 mails are missing or incomplete/)).toBeVisible();

  const progress = { processed: 1200, total: 4800 };
  backend.emit('pstDataSource', 'pstMailboxImportProgress', { accountId: '5', progress });
  const bar = page.getByRole('progressbar', { name: 'Importing 1,200 of 4,800 mails' });
  await expect.element(bar).toHaveAttribute('aria-valuenow', '25');
  await button('Cancel').click();
  await expect
    .poll(() => backend.callsOf('pstDataSource.cancelImportMailboxFromPST'))
    .toEqual([[{ accountId: '5' }]]);
});
