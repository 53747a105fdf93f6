import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { checkbox, dialog, row, shown } from '../testing/renderSettings.tsx';
import { group, nameField, saveRule, select } from './testing/ruleTesting.ts';

const mailRow = () =>
  page.getByRole('region', { name: 'Inbox' }).getByText('Berth 12', { exact: true });
const menuItem = (name: string) => page.getByRole('menuitem', { name });

describe.each([1, 2])('generation %i', (generation) => {
  async function openMail() {
    const backend = await connectTestBackend();
    const features = { enableMailRuleV2: String(generation === 2) };
    await backend.control.setPolicy({ email: sampleEmail, features });
    const from = { name: 'Omar', email: 'omar@harbour.example' };
    await backend.control.receiveMail({ email: sampleEmail, from, subject: 'Berth 12' });
    await renderMainWindow({ backend });
    await shown(mailRow());
  }

  it('makes a rule from a mail, which "Manage rules" then lists', async () => {
    await openMail();
    await mailRow().click({ button: 'right', timeout: 20_000 });
    await menuItem('Create a rule').click({ timeout: 20_000 });
    const name = 'Mail from Omar, about “Berth 12”';
    await expect.element(nameField(), { timeout: 15_000 }).toHaveValue(name);
    if (generation === 1) await checkbox('Mark as read').click();
    else await select(group('Action 1'), 'Type of action', 'Mark as read');
    expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
    await saveRule();

    await mailRow().click({ button: 'right', timeout: 20_000 });
    await menuItem('Manage rules').click({ timeout: 20_000 });
    await shown(row(name));
  }, 90_000);
});
