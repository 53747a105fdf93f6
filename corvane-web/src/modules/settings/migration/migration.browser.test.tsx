import { colleagueEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import {
  button,
  dialog,
  gone,
  renderSettings,
  row,
  shown,
  text,
  textbox,
} from '../testing/renderSettings.tsx';

const accounts = [colleagueEmail];
const sourceAccount = 'jonas@oldport.example';

const renderWithTask = (statusCode: string) =>
  renderSettings('mail-migration', {
    accounts,
    prepare: ({ control }) =>
      control.addMigrationTask({ email: colleagueEmail, sourceAccount, statusCode }),
  });

it('without tasks, starts a migration, and updates it after a failed sign-in', async () => {
  const { countRequests } = await renderSettings('mail-migration', { accounts });
  async function start(password: string) {
    await textbox('User name').fill('jonas');
    await textbox('Password').fill(password);
    await button('Start migration').click();
    await button('Start migration', dialog()).click();
  }
  await button('Start migration').click();
  await shown(text(/Fill in the sign-in details/));
  await textbox('Old email address').fill(sourceAccount);
  await start('wrong');
  await shown(text(/The last migration failed/));
  await expect.element(textbox('Old email address')).toHaveValue(sourceAccount);

  // Trimmed, this would be the refused password again.
  await start(' wrong ');
  await shown(text('120 of 120 mails'));
  expect(await countRequests('MigrateUpdateTask')).toBe(1);
});

it('signs in again for a failed task, and keeps the dialog after a refusal', async () => {
  await renderWithTask('AUTH_FAILED');
  await button('Sign in again').click();
  await textbox('Password').fill('wrong');
  await button('OK').click();
  await shown(text(/refused the user name or password/));
  await textbox('Password').fill('right');
  await button('OK').click();
  await gone(dialog());
  await shown(row(sourceAccount).getByText('Done'));
  await button('Details').click();
  await shown(dialog().getByText('120 of 120 mails'));
});

it('keeps a half-typed password while the list of tasks changes', async () => {
  const { control, sdk } = await renderWithTask('WAIT_FOR_PASSWORD');
  await textbox('Password').fill('half');
  const other = { email: colleagueEmail, sourceAccount: 'other@oldport.example' };
  await control.addMigrationTask({ ...other, statusCode: 'COMPLETED' });
  sdk.eventBus.emit('MigrationTaskListUpdate', {});
  await shown(row(other.sourceAccount));
  await expect.element(textbox('Password')).toHaveValue('half');
});

it('starts a waiting task by a scanned code', async () => {
  const { control } = await renderWithTask('WAIT_FOR_PASSWORD');
  await button('Sign in with WeChat').click();
  await shown(page.getByRole('img', { name: 'WeChat sign-in code' }));
  expect(await findAccessibilityFaults()).toEqual([]);
  await control.scanMigrationQrCode({ email: colleagueEmail });
  await gone(text('This migration is waiting for you'));
});
