import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useConfirmAi } from '#web/hooks/index.ts';
import { AiConsentProvider } from './AiConsentProvider.tsx';

it('asks once whether the assistant may be used, and again after a refusal', async () => {
  let confirmAi: ReturnType<typeof useConfirmAi> | undefined;
  function Probe() {
    confirmAi = useConfirmAi();
    return null;
  }
  await renderFeature(
    <AiConsentProvider>
      <Probe />
    </AiConsentProvider>,
  );
  const dialog = page.getByRole('dialog', { name: 'Use the assistant?' });

  const declined = [confirmAi?.(), confirmAi?.()];
  await dialog.getByRole('button', { name: 'Not now' }).click();
  expect(await Promise.all(declined)).toEqual([false, false]);
  await expect.element(dialog).not.toBeInTheDocument();

  const agreed = confirmAi?.();
  await expect.element(dialog.getByRole('button', { name: 'Agree' })).toHaveFocus();
  // Typed on in the text that the question covers.
  await userEvent.keyboard(' and so on');
  await expect.element(dialog).toBeVisible();
  await dialog.getByRole('button', { name: 'Agree' }).click();
  expect(await agreed).toBe(true);
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await confirmAi?.()).toBe(true);
  expect(dialog.query()).toBeNull();
});
