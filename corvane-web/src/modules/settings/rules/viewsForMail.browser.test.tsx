import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { button, dialog, gone } from '../testing/renderSettings.tsx';
import { nameField } from './testing/ruleTesting.ts';

it.each([1, 2])('reaches the editor of generation %i from a mail', async (generation) => {
  const backend = await connectTestBackend();
  const features = { enableMailRuleV2: String(generation === 2) };
  await backend.control.setPolicy({ email: sampleEmail, features });
  const from = { name: 'Omar', email: 'omar@harbour.example' };
  await backend.control.receiveMail({ email: sampleEmail, from, subject: 'Berth 12' });
  await renderMainWindow({ backend });

  const openMenu = () =>
    page
      .getByRole('region', { name: 'Inbox' })
      .getByText('Berth 12', { exact: true })
      .click({ button: 'right' });
  await openMenu();
  await page.getByRole('menuitem', { name: 'New rule for this sender' }).click();
  await expect.element(nameField()).toHaveValue('Mail from Omar');
  await expect.element(dialog().getByText('Omar', { exact: true })).toBeVisible();
  await button('Cancel', dialog()).click();
  await gone(nameField());

  await openMenu();
  await page.getByRole('menuitem', { name: 'Manage rules' }).click();
  await button('New rule').click();
  await expect.element(nameField()).toBeVisible();
});
