/*
 * Drives the mail export page in a browser against a test backend, from filling in the dialog to
 * the text in the task row. Each test opens the dialog through openDialog and then uses control to
 * supply mail or to make requests fail or wait, so that the states in between can be seen.
 */
import { ok, serializeResult } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import {
  button,
  choose,
  dialog,
  gone,
  pickRadio,
  renderSettings,
  row,
  shown,
  text,
  textbox,
} from '../testing/renderSettings.tsx';

async function openDialog(accounts?: string[]) {
  const rendered = await renderSettings('mail-export', { accounts });
  const directory = await rendered.backend.getUserRootPath();
  // Answers in place of a directory picker, so Browse fills in a known path.
  rendered.backend.handle('mailExport.selectStorageDirectory', () =>
    serializeResult(ok(directory)),
  );
  await button('New export').click();
  // Without earlier tasks there is no directory to start from, so the form cannot be submitted
  // yet.
  await expect.element(button('Export', dialog())).toBeDisabled();
  await button('Browse…').click();
  await expect.element(textbox('Save in')).toHaveValue(directory);
  return rendered;
}

it('exports old mail of one folder of another account', async () => {
  const { control } = await openDialog([sampleEmail, colleagueEmail]);
  // Two mails from 2001 and 2004 and one from now. With a cutoff two years back, the last falls
  // outside, hence the "2 mails exported" below.
  for (const date of [1e12, 1.1e12, Date.now()]) {
    const from = { email: 'a@x.example' };
    await control.receiveMail({
      email: colleagueEmail,
      from,
      subject: 'Note',
      folderId: '3',
      date,
    });
  }
  await textbox('Name').fill('R&D <old>');
  await choose('Account', colleagueEmail);
  await pickRadio('One folder with its subfolders');
  await expect.element(button('Export', dialog())).toBeDisabled();
  await page.getByRole('menuitem', { name: 'Spam' }).click();
  await pickRadio('Older than');
  // The unit is left at its default of years, so this means two years.
  await textbox('Age of the mail').fill('2');
  await shown(text(/^Exports mail dated before/));
  expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
  await button('Export', dialog()).click();

  await shown(row('R&D <old>').getByText('2 mails exported'));
  // The row's text runs together without spaces: folder name, account email, then the time range.
  expect(row('R&D <old>').element().textContent).toMatch(/Spamjonas.+Before \d{4}-/);
  await button('Delete').click();
  await shown(text('No exports yet'));
});

it('shows a pause, cancels, continues, and says that mail was left out', async () => {
  const { control, container } = await openDialog();
  // Enough failures to keep the export paused until control.reset ends them.
  await control.failNext({ request: '/v1/attachment', failure: { status: 429 }, times: 1000 });
  await button('Export', dialog()).click();
  await shown(text(/Couldn't download an attachment of “.+”/));
  await expect.element(button('New export')).toBeDisabled();
  await button('Cancel').click();
  await button('Stop export').click();
  await shown(text(/^Cancelled$/));

  // No browsing this time: the cancelled task is still listed, and its directory prefills the
  // dialog.
  await button('New export').click();
  await button('Export', dialog()).click();
  await shown(page.getByRole('progressbar', { name: 'Paused' }));
  await gone(dialog());
  expect(await findAccessibilityFaults(container)).toEqual([]);
  await control.reset({});
  await button('Continue').click();
  await shown(text('1 mail left out'));
});

it('waits for a new sign-in, and says so', async () => {
  const { backend, control } = await openDialog([sampleEmail, colleagueEmail]);
  const request = '/v1/attachment';
  const mail = { from: { email: 'a@x.example' }, subject: 'Plan', fileNames: ['plan.txt'] };
  await control.receiveMail({ email: colleagueEmail, ...mail });
  // Holds the attachment download so that the export is certain to be under way when the tokens
  // are revoked. The poll waits until the request has been counted; revoking earlier could hit the
  // export before it reached that point.
  await control.hold({ request });
  await choose('Account', colleagueEmail);
  await button('Export', dialog()).click();
  await expect.poll(async () => (await control.countRequests({}))[request]).toBeDefined();
  await control.revokeTokens({ email: colleagueEmail });
  await control.release({ request });
  await shown(text('Sign in to continue'));

  // Signing in again is enough for the export to finish; the test presses no Continue button.
  await backend.signInAgain(colleagueEmail);
  await shown(text(/mails? exported/));
});
