import { renderFeature } from 'corvane-testing/feature';
import { ReactiveModel } from 'corvane-utils';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AppContextProvider, type AppInterface, useApp } from '#web/hooks/index.ts';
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
  expect(button('Add a rule').query()).toBeNull();

  await toggle.click();
  await backend.control.failNext({ request: 'UpdateImportantMailInfo', failure: { status: 500 } });
  await button('Save').click();
  await expect.element(page.getByText(/Couldn't save the rules/)).toBeVisible();
  await page.getByRole('button', { name: /Save/ }).click();
  await expect.element(toggle).not.toBeInTheDocument();

  await button('Open').click();
  await expect.element(toggle).toHaveAttribute('aria-checked', String(!wasOn));
});

it("lists the host's rules that mark mail as important", async () => {
  const rules = [
    { id: '1', displayName: 'Board', actions: { markAsImportance: true } },
    { id: '2', displayName: 'Newsletters', actions: { markAsImportance: false } },
  ];
  class RuleList extends ReactiveModel<{ rules: typeof rules; isLoading: boolean }> {
    reload = vi.fn();
    override deactivate = vi.fn();
  }
  const model = new RuleList({ initValue: { rules, isLoading: false } });
  const userMessageRules = { getListRM: () => model, edit: vi.fn(), create: vi.fn() };
  function Host() {
    const api: AppInterface = { ...useApp(), settings: { userMessageRules } };
    return (
      <AppContextProvider api={api}>
        <Opener />
      </AppContextProvider>
    );
  }
  await renderFeature(<Host />, { features: { enableMailRuleV2: true } });
  await button('Open').click();
  await button('Edit').click();
  expect(userMessageRules.edit).toHaveBeenCalledWith('1');
  expect(page.getByText('Newsletters').query()).toBeNull();
});
