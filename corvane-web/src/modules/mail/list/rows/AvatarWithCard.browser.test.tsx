/*
 * Checks in a browser which clicks on an avatar open the people card and which reach the row. Both
 * tests start from renderRow, which clicks the avatar itself and returns a spy for the clicks that
 * bubble up to the surrounding list element.
 */
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AvatarWithCard } from './AvatarWithCard.tsx';

async function renderRow(address: string) {
  const onRowClick = vi.fn();
  await renderFeature(
    // biome-ignore lint/a11y: stands for the list with its rows.
    <div tabIndex={0} data-testid="list" onClick={onRowClick}>
      <AvatarWithCard address={address} displayName="Ann">
        <b>Avatar</b>
      </AvatarWithCard>
    </div>,
  );
  await page.getByText('Avatar').click();
  return onRowClick;
}

it('opens the card instead of the mail, and gives the focus back to the list', async () => {
  const onRowClick = await renderRow('ann@x.example');
  await page.getByRole('button', { name: 'Add to VIP contacts' }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByTestId('list')).toHaveFocus();
  expect(onRowClick).not.toHaveBeenCalled();
});

it('leaves the click to the row of a sender without an email address', async () => {
  // This address has no @ part, so parsing fails and the handler returns before it stops the
  // event.
  const onRowClick = await renderRow('MAILER-DAEMON');
  expect(onRowClick).toHaveBeenCalledOnce();
});
