import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { describe, expect, it } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { checkbox, dialog, row } from '../testing/renderSettings.tsx';
import { group, nameField, saveRule, select } from './testing/ruleTesting.ts';

const mailRow = () =>
  page.getByRole('region', { name: 'Inbox' }).getByText('Berth 12', { exact: true });
/** Waits for a view that is a lazy chunk. */
const loaded = (view: Locator) => expect.element(view, { timeout: 60_000 }).toBeVisible();
const menuItem = (name: string) => page.getByRole('menuitem', { name });

describe.each([1, 2])('generation %i', (generation) => {
  async function openMail() {
    const backend = await connectTestBackend();
    const features = { enableMailRuleV2: String(generation === 2) };
    await backend.control.setPolicy({ email: sampleEmail, features });
    const from = { name: 'Omar', email: 'omar@harbour.example' };
    await backend.control.receiveMail({ email: sampleEmail, from, subject: 'Berth 12' });
    await renderMainWindow({ backend });
    await loaded(mailRow());
  }

  it('makes a rule from a mail, which "Manage rules" then lists', async () => {
    await openMail();
    await mailRow().click({ button: 'right' });
    await menuItem('Create a rule').click();
    const name = 'Mail from Omar, about “Berth 12”';
    await loaded(nameField());
    await expect.element(nameField()).toHaveValue(name);
    if (generation === 1) await checkbox('Mark as read').click();
    else await select(group('Action 1'), 'Type of action', 'Mark as read');
    expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
    await saveRule();

    await mailRow().click({ button: 'right' });
    await menuItem('Manage rules').click();
    await loaded(row(name));
  }, 180_000);
});
