import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, checkbox, dialog, gone, row, shown, text } from '../testing/renderSettings.tsx';
import { enter, group, nameField, saveRule, select } from './testing/ruleTesting.ts';

const menuItem = (name: string) => page.getByRole('menuitem', { name });

describe.each([1, 2])('generation %i', (generation) => {
  async function openMail() {
    const backend = await connectTestBackend();
    const features = { enableMailRuleV2: String(generation === 2) };
    await backend.control.setPolicy({ email: sampleEmail, features });
    const from = { name: 'Omar', email: 'omar@harbour.example' };
    await backend.control.receiveMail({ email: sampleEmail, from, subject: 'Berth 12' });
    await renderMainWindow({ backend });
    await shown(text('Berth 12'));
  }

  it('makes a rule from a mail, which "Manage rules" then lists', async () => {
    await openMail();
    await text('Berth 12').click({ button: 'right' });
    await menuItem('Create a rule').click();
    const name = 'Mail from Omar, about “Berth 12”';
    await expect.element(nameField(), { timeout: 15_000 }).toHaveValue(name);
    if (generation === 1) await checkbox('Mark as read').click();
    else await select(group('Action 1'), 'Type of action', 'Mark as read');
    expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
    await saveRule();

    await text('Berth 12').click({ button: 'right' });
    await menuItem('Manage rules').click();
    await shown(row(name));
  }, 60_000);

  it('adds and opens a rule in the dialog for important mail', async () => {
    await openMail();
    await page
      .getByRole('treeitem', { name: /^Important/ })
      .first()
      .click({ button: 'right' });
    await menuItem('Important').click();
    await button('Add a rule').click();
    if (generation === 2) {
      await select(dialog(), 'Which mail the rule matches', 'None: every mail matches');
    }
    await enter(nameField(), 'Board');
    await gone(nameField());
    await shown(dialog().getByText('Board', { exact: true }));

    await button(generation === 1 ? 'Details' : 'Edit').click();
    await shown(dialog().getByText('Mark as important'));
    await userEvent.keyboard('{Escape}');
    await gone(text('Mark as important'));
    await shown(button('Add a rule'));
  }, 60_000);
});
