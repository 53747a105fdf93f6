/*
 * Exercises the card in a real browser against a test backend, mostly by opening it from its child
 * as a user would. Tests that concern timing hold a request, act while it is pending and then
 * release it. Others fail a single request or turn a feature off. Outcomes are read from the page
 * and, where the page alone can't prove them, from the SDK, the open tabs or the number of
 * requests.
 */
import { colleagueEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PeopleCardContent } from './PeopleCardContent.tsx';
import { PeopleInfoCardMenu } from './PeopleInfoCardMenu.tsx';

/**
 * Exact matching matters for short names: "Ann" would otherwise match any button whose name
 * contains those letters.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The keys are those of the card's detail rows, such as manager or department.
 */
const value = (key: string) => page.getByTestId(`description-list-value-${key}`);

function Card({ address }: { address: string }) {
  return (
    <PeopleInfoCardMenu address={address} displayName="Ann">
      <button type="button">Ann</button>
    </PeopleInfoCardMenu>
  );
}

it('describes a colleague, keeps its clicks to itself, and opens the mail exchanged', async () => {
  const onRowClick = vi.fn();
  const { tabController } = await renderFeature(
    // biome-ignore lint/a11y: stands for a list row.
    <div onClick={onRowClick}>
      <Card address={colleagueEmail} />
    </div>,
  );
  await button('Ann').click();
  await expect.element(value('department')).toHaveTextContent('Operations');
  await expect.element(value('manager')).toHaveTextContent('Clara Whitfield');
  await button('Add to VIP contacts').click();
  await expect.element(button('Remove from VIP contacts')).toBeVisible();
  expect(await findAccessibilityFaults(page.getByRole('dialog').element())).toEqual([]);

  await button('Show mail exchanged').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(JSON.stringify(tabController.tabInfos.at(-1)?.state)).toContain(colleagueEmail);
  // The single click is the one on Ann that opened the card. The star and the mail action were
  // clicked inside it and must not have reached the row.
  expect(onRowClick).toHaveBeenCalledOnce();
});

it('shows a press of the star at once, and lets the last one count', async () => {
  const { backend, sdk } = await renderFeature(<Card address={colleagueEmail} />);
  await button('Ann').click();
  // The star is disabled until the person's data has loaded, so this wait comes before reading the
  // starting state.
  await expect.element(button('Add to VIP contacts')).toBeEnabled();
  const isVip = async () =>
    JSON.stringify(await sdk.peopleSDK.getAllVipContactList()).includes(colleagueEmail);
  expect(await isVip()).toBe(false);
  // Both the change and the reload of the list are held, so what the star shows meanwhile can't
  // come from an answer to either.
  const requests = ['ContactsAddVipContact', 'ContactsGetVipContactList'] as const;
  for (const request of requests) await backend.control.hold({ request });
  // By key, as the second click of a double click doesn't take back the first.
  const press = (name: string) => (button(name).element() as HTMLElement).click();
  await button('Add to VIP contacts').click();
  await expect.element(button('Remove from VIP contacts')).toBeVisible();
  press('Remove from VIP contacts');
  await expect.element(button('Add to VIP contacts')).toBeVisible();
  press('Add to VIP contacts');
  await expect.element(button('Remove from VIP contacts')).toBeVisible();
  for (const request of requests) await backend.control.release({ request });
  await expect.poll(isVip).toBe(true);
  // Three presses went add, remove, add, so two add requests are due, even though the first was
  // still pending when the others came.
  await expect
    .poll(async () => (await backend.control.countRequests({})).ContactsAddVipContact)
    .toBe(2);
  // Checked again after the release, as a late answer to an earlier press could have turned the
  // star back.
  await expect.element(button('Remove from VIP contacts')).toBeVisible();
});

it('starts a rule for mail from the address, and leaves it open when the card closes', async () => {
  await renderFeature(<Card address="ann@x.example" />);
  await button('Ann').click();
  await button('New rule for this sender').click();
  const name = page.getByRole('textbox', { name: 'Rule name' });
  // The name comes from the card's displayName, not from the address.
  await expect.element(name).toHaveValue('Mail from Ann');
  // The card's own button is gone while the rule form is still there, which shows that the form
  // doesn't live inside the card.
  await expect.element(button('Add to contacts')).not.toBeInTheDocument();
});

// Renders the content without its popover, so the test can set hideOrgContactInfo itself and watch
// onClose directly.
it('shows nothing of the organisation without the directory, and says why an action is off', async () => {
  const onClose = vi.fn();
  await renderFeature(
    <PeopleCardContent hideOrgContactInfo address={colleagueEmail} onClose={onClose} />,
    { features: { enableAddContactsFromOrg: false } },
  );
  await expect.element(button('Add to contacts')).toHaveAccessibleDescription(/doesn't allow/);
  // A normal click would wait for the disabled button to become enabled; force skips that wait.
  // Since a completed action closes the card, an uncalled onClose shows that nothing ran.
  await button('Add to contacts').click({ force: true });
  expect(onClose).not.toHaveBeenCalled();
  await expect.element(value('manager')).not.toBeInTheDocument();
});

it('says that the details failed to load, and loads them on Retry', async () => {
  const { backend } = await renderFeature(<Card address={colleagueEmail} />);
  const request = 'ContactsGetContactInfoByEmailAddress';
  // One request fails, so the one sent by Retry gets a proper answer.
  await backend.control.failNext({ request, failure: { status: 400 } });
  await button('Ann').click();
  await button('Retry').click();
  await expect.element(value('manager')).toHaveTextContent('Clara Whitfield');
  await expect.element(button('Retry')).not.toBeInTheDocument();
});

it('adds a contact once, although the button is pressed again before it is saved', async () => {
  const { backend } = await renderFeature(<Card address="ann@x.example" />);
  const request = 'ContactsSaveContact';
  await backend.control.hold({ request });
  // Choosing the action closes the card, so each round opens it again. The save is held
  // throughout, which puts the second press before the first has finished.
  for (let press = 0; press < 2; press++) {
    await button('Ann').click();
    await button('Add to contacts').click();
  }
  await backend.control.release({ request });
  // Waiting for the toast makes sure that the save has been answered before the requests are
  // counted.
  await expect.element(button('Choose folders')).toBeVisible();
  expect((await backend.control.countRequests({}))[request]).toBe(1);
});

it('saves a stranger as a contact and then files them in a folder', async () => {
  const { sdk } = await renderFeature(<Card address="ann@x.example" />);
  await button('Ann').click();
  await button('Add to contacts').click();
  await button('Choose folders').click();
  await button('New folder').click();
  // Enter on the empty input provokes the name error and leaves the row open beside the list of
  // folders.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Enter a name.')).toBeVisible();

  await page.getByText('Carriers').click();
  // The row's confirm button comes first, so the last OK belongs to the dialog.
  await button('OK').last().click();
  // This button appears once the second save has succeeded, so the folder can be read back from
  // here on.
  await expect.element(button('View')).toBeVisible();
  const carriers = await sdk.peopleSDK.getAllContactList({ contactListId: '1' });
  expect(JSON.stringify(carriers.value)).toContain('ann@x.example');
});
