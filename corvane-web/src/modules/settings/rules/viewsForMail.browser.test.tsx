import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { button } from '../testing/renderSettings.tsx';
import { nameField } from './testing/ruleTesting.ts';

it.each([1, 2])('reaches the editor of generation %i from a mail', async (generation) => {
  const backend = await connectTestBackend();
  const features = { enableMailRuleV2: String(generation === 2) };
  await backend.control.setPolicy({ email: sampleEmail, features });
  const from = { name: 'Omar', email: 'omar@harbour.example' };
  await backend.control.receiveMail({ email: sampleEmail, from, subject: 'Berth 12' });
  await renderMainWindow({ backend });

  const inbox = page.getByRole('region', { name: 'Inbox' });
  await inbox.getByText('Berth 12', { exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Manage rules' }).click();
  await button('New rule').click();
  await expect.element(nameField()).toBeVisible();
});
