import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderSidebar, rowOf } from '../../navigation/testing/renderSidebar.tsx';
import { useImportantMailRulesAction } from './useImportantMailRulesAction.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });

function Opener() {
  const { action, ctxHolder } = useImportantMailRulesAction();
  return (
    <>
      <input type="button" value="Open" onClick={() => action?.()} />
      {ctxHolder}
    </>
  );
}

it('stays open after a failed save, and shows what the service stored next time', async () => {
  const { backend } = await renderFeature(<Opener />);
  await button('Open').click();
  const toggle = page.getByRole('switch');
  await expect.element(toggle).toBeVisible();
  const wasOn = toggle.element().ariaChecked === 'true';

  await toggle.click();
  await backend.control.failNext({ request: 'UpdateImportantMailInfo', failure: { status: 500 } });
  await button('Save').click();
  await expect.element(page.getByText(/Couldn't save the rules/)).toBeVisible();
  await page.getByRole('button', { name: /Save/ }).click();
  await expect.element(toggle).not.toBeInTheDocument();

  await button('Open').click();
  await expect.element(toggle).toHaveAttribute('aria-checked', String(!wasOn));
});

it.each([
  { enableMailRuleV2: false, rowButton: 'Details' },
  { enableMailRuleV2: true, rowButton: 'Edit' },
])('adds and opens a rule of the user’s own: %j', async ({ enableMailRuleV2, rowButton }) => {
  await renderSidebar({ features: { enableMailRuleV2 } });
  await userEvent.click(rowOf('Important'), { button: 'right' });
  await page.getByRole('menuitem', { name: 'Important mail rules' }).click();
  await button('Add a rule').click();
  if (enableMailRuleV2) {
    await page.getByRole('combobox', { name: 'Which mail the rule matches' }).click();
    await page.getByRole('option', { name: 'None: every mail matches' }).click();
  }
  const name = page.getByRole('textbox', { name: 'Rule name' });
  await name.fill('Board');
  await userEvent.keyboard('{Enter}');
  await expect.element(name).not.toBeInTheDocument();

  // The sample's other rules don't mark mail as important, so there is one row.
  await button(rowButton).click();
  const action = page.getByText('Mark as important', { exact: true });
  await expect.element(action).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(action).not.toBeInTheDocument();
  await expect.element(page.getByText('Board', { exact: true })).toBeVisible();
});
