import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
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
