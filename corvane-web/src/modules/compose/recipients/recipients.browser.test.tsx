/*
 * Drives a compose window in a browser and checks how typed, pasted and picked text becomes
 * recipients. Each test opens its window through start, acts on the field, and compares the
 * composer's value or the visible chips with what is expected. Names are resolved asynchronously,
 * so many checks poll. Tests about sending also look at what the backend received.
 */
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  composePage,
  findReceived,
  jonas,
  poll,
  recipientInput,
  sendButton,
  startWriting,
} from '../testing/composeWindow.ts';

const chip = (text: string) => composePage().getByText(text, { exact: true });
const panel = () => page.getByRole('dialog', { name: 'Correct recipient' });

async function start() {
  const window = await startWriting('Hello');
  // Empties To, so that the expected lists hold only what the test itself adds.
  window.composer.setTo([]);
  await recipientInput('To').click();
  // Only the part before the @ is compared. Text without an @, such as an unresolved name, comes
  // back whole.
  const listed = () =>
    window.composer.value.mailData.toRecipients.map(({ email }) => email.split('@')[0]);
  return { ...window, listed };
}

function paste(text: string) {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  // The event has to bubble, since React listens at the root and not on the input itself.
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  recipientInput('To').element().dispatchEvent(event);
}

it('suggests colleagues while the user types', async () => {
  const { listed } = await start();
  await userEvent.keyboard('aish');
  await page.getByText('Aisha Karim', { exact: true }).click();
  await poll(listed).toEqual(['aisha.karim']);
});

// Each row gives the keys that end the typing and a delay for the directory search. With 300 the
// keys arrive before the suggestions, while with 0 the test first waits until they are visible.
// Empty keys stand for a click on the subject field.
it.each([
  ['Tab before its suggestions', '{Tab}', 300],
  ['Enter before its suggestions', '{Enter}', 300],
  ['a semicolon', ';', 0],
  ['Escape and Tab', '{Escape}{Tab}', 0],
  ['Shift+Tab', '{Shift>}{Tab}{/Shift}', 0],
  ['a click elsewhere', '', 0],
])('takes nobody for half a name that ends with %s', async (_, keys, milliseconds) => {
  const { backend, listed } = await start();
  await backend.control.delay({ request: 'RecipientSearchRecipients', milliseconds });
  await userEvent.keyboard('aish');
  if (milliseconds === 0) {
    await expect.element(page.getByText('Aisha Karim', { exact: true })).toBeVisible();
  }
  if (keys) await userEvent.keyboard(keys);
  else await page.getByRole('textbox', { name: 'Subject' }).click();
  await expect.element(chip('aish')).toBeVisible();
  // Until the check of the entry has ended, a wrong completion could still arrive, so the list is
  // compared only afterwards.
  await poll(() => document.querySelector('[data-tone=checking]')).toBeNull();
  expect(listed()).toEqual(['aish']);
  await sendButton().click();
  await expect.element(page.getByText("“aish” isn't a valid email address.")).toBeVisible();
  expect(await findReceived(backend)).toHaveLength(0);
});

it('takes no colleague for a surname in front of an address', async () => {
  const { listed } = await start();
  // The comma is part of the name here. The paste must give one recipient, not a separate Adeyemi
  // that could match a colleague.
  paste('Adeyemi, Anna <anna@customer.example>');
  await expect.element(chip('Adeyemi, Anna')).toBeVisible();
  expect(listed()).toEqual(['anna']);
});

it('completes unambiguous names and leaves the rest to the correction panel', async () => {
  const { listed } = await start();
  paste('ben larsen; Sam Taylor; Victor Hale; Nobody; 1003');
  // The first and last entries resolve by themselves, while the three names between them stay as
  // typed and wait for the panel.
  await poll(listed).toEqual(['ben.larsen', 'Sam Taylor', 'Victor Hale', 'Nobody', 'aisha.karim']);

  await chip('Sam Taylor').click();
  // The panel opens with the clicked entry alone, and this brings in the other two unresolved
  // ones.
  await panel().getByRole('button', { name: 'Correct 2 more' }).click();
  await panel()
    .getByRole('button', { name: /sam\.taylor2@/ })
    .click();
  // Picking a candidate has moved the panel on to the next entry, whose account is inactive.
  await expect.element(panel().getByText('This account is no longer active.')).toBeVisible();
  await button('Remove').click();
  await button('Search directory').click();
  await panel().getByRole('textbox').fill('Tara');
  await panel()
    .getByRole('button', { name: /tara\.singh@/ })
    .click();
  await button('Use this contact').click();

  // Corrections land where their entries stood, and the one removal turns five recipients into
  // four.
  expect(listed()).toEqual(['ben.larsen', 'sam.taylor2', 'tara.singh', 'aisha.karim']);
  await expect.element(recipientInput('To')).toHaveFocus();

  await userEvent.keyboard('tar;');
  await chip('tar').click();
  // Delete removes the entry only while the panel itself has the focus, so this is checked before
  // the key is pressed.
  await expect.element(panel()).toHaveFocus();
  await userEvent.keyboard('{Delete}');
  await expect.element(recipientInput('To')).toHaveFocus();
  expect(listed()).toHaveLength(4);
});

it('shows no name as invalid between its check and its replacement', async () => {
  const { listed } = await start();
  const numbers = Array.from({ length: 24 }, (_, index) => `${1001 + index}`);
  const shownAsInvalid = new Set<string>();
  // An observer runs after each batch of DOM changes and so catches a state that polling could
  // miss. It records a chip that still shows its number without being marked as checking.
  const observer = new MutationObserver(() => {
    for (const tag of composePage().element().querySelectorAll('[data-mailbox]')) {
      const text = tag.textContent;
      if (numbers.includes(text) && !tag.querySelector('[data-tone=checking]')) {
        shownAsInvalid.add(text);
      }
    }
  });
  observer.observe(document.body, { subtree: true, childList: true, attributes: true });
  paste(numbers.join('; '));
  // The wait ends when all 24 entries, 1001 to 1024, have been replaced by other names.
  await poll(() => listed().filter((name) => name && !numbers.includes(name))).toHaveLength(24);
  observer.disconnect();
  expect([...shownAsInvalid]).toEqual([]);
});

it('explains an invalid address', async () => {
  await start();
  await userEvent.keyboard('ben@@harbour{Enter}');
  await chip('ben@@harbour').hover();
  await expect.element(page.getByText(/isn't a valid email address/)).toBeVisible();
});

it('completes a name that is still being typed before it sends', async () => {
  const { backend, whenClosed } = await start();
  // The name is not committed with Enter or a separator, so sending itself has to complete it.
  await userEvent.keyboard(`${jonas.name}{Escape}`);
  await sendButton().click();
  await whenClosed();
  expect(await findReceived(backend)).toHaveLength(1);
});

it('sends without asking about an address that the user has just deleted', async () => {
  const { backend, whenClosed } = await start();
  paste(`${jonas.email}; nobody@northmere.example`);
  await chip('nobody').hover();
  // The edit control is found by the start of its chip's address, and polled because it may not be
  // there right after the hover.
  const findPencil = () => document.querySelector('[data-mailbox^="nobody@"] [data-edit]');
  await poll(findPencil).not.toBeNull();
  await userEvent.click(findPencil() as Element);
  // Emptying the address while it is edited deletes it, so the mail goes out with the other
  // recipient.
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await sendButton().click();
  await whenClosed();
  expect(await findReceived(backend)).toHaveLength(1);
});

it('expands a mail group in place, without duplicates', async () => {
  const { listed } = await start();
  // The group stands between two single addresses, so the expected list shows both the position of
  // its members and that each person appears once.
  paste(`${jonas.email}; quay4@northmere.example; mei.tanaka@northmere.example`);
  await button('Replace the group with its members').click();
  await poll(listed).toEqual(['jonas.adeyemi', 'clara.whitfield', 'mei.tanaka']);
});

it("offers a suggested colleague's department as a mail group, in place of the typed text", async () => {
  const { listed } = await start();
  await userEvent.keyboard('farah');
  await page.getByText('Farah Haddad', { exact: true }).hover();
  await button("Add the department's mail group").click();
  // The group takes the place of the typed farah, which must be gone from the list as well as from
  // the input.
  await poll(listed).toEqual(['finance']);
  await expect.element(recipientInput('To')).toHaveValue('');
});

it('fills To and Cc from the address book, keeping what was being typed', async () => {
  const { listed, composer } = await start();
  // The address is left uncommitted when the address book opens, and has to come before the
  // contact chosen there.
  await userEvent.keyboard('ann@hollin.example');
  await button('Choose recipients').click();
  await page.getByRole('button', { name: /^Ben Larsen/ }).click();
  await page.getByRole('tab', { name: 'Cc (0)' }).click();
  await page.getByRole('button', { name: /^Erik Lund/ }).click();
  await button('OK').click();
  await poll(listed).toEqual(['ann', 'ben.larsen']);
  expect(composer.value.mailData.ccRecipients).toMatchObject([{ name: 'Erik Lund' }]);
  await expect.element(chip('Erik Lund')).toBeVisible();
});
