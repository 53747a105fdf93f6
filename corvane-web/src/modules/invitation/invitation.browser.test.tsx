import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const slow = { timeout: 30_000 };

it("marks an invitation's conversation, responds from the mail and shows its event", async () => {
  const { sdk } = await renderMainWindow();
  sdk.globalConfigSDK.updateUserSetting({ sessionMode: true });
  const findRow = () =>
    [...document.querySelectorAll('[data-session-id]')].find(({ textContent }) =>
      textContent.includes('Planning for quay 4'),
    );
  await expect.poll(findRow, slow).toBeDefined();
  const row = page.elementLocator(findRow() as Element);
  await expect.element(row.getByRole('img', { name: 'Invitation' })).toBeInTheDocument();

  await row.click();
  await button('Decline').click();
  await expect.element(button('Declined')).toHaveAttribute('aria-pressed', 'true');
  await button('View event').click();
  await expect
    .element(page.getByRole('heading', { name: 'Declined: Planning for quay 4' }), slow)
    .toBeVisible();
});
