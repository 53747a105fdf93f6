import type { MailBox } from 'corvane-spec';
import { renderFeature } from 'corvane-testing/feature';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { hasJustRefused } from '#web/utils/index.ts';
import { AccountSelector } from './AccountSelector.tsx';
import { ContactSelectInput } from './ContactSelectInput.tsx';
import { getTypedTextMailboxes } from './typedAddresses.ts';

const ann = { addr: 'ann@x.example', name: 'ann' };

it.each([
  ['ann@x.example\uFF0Cbob@x.example', [ann, { addr: 'bob@x.example', name: 'bob' }]],
  ['ann@x.example, port', [ann, { addr: 'port', name: '' }]],
  ['ann@x.example', undefined],
  ['ann@x.example;bob@x.example;', [ann, { addr: 'bob@x.example', name: 'bob' }]],
  [' , ', undefined],
])('offers the typed text "%s" beside a suggestion of Ann as %j', (text, mailboxes) => {
  expect(getTypedTextMailboxes(text, [ann])).toEqual(mailboxes);
});

async function renderInput(allowText: boolean) {
  let addresses: string[] = [];
  function Form() {
    const [value, setValue] = useState<MailBox[]>([]);
    addresses = value.map(({ addr }) => addr);
    return (
      <ContactSelectInput
        aria-label="People"
        value={value}
        allowText={allowText}
        onChange={setValue}
      />
    );
  }
  await renderFeature(<Form />);
  async function enter(text: string) {
    await page.getByRole('combobox').fill(text);
    await expect.element(page.getByTitle(`Use ${text}`)).toBeVisible();
    await expect.element(page.getByRole('listbox', { name: 'People' })).toBeInTheDocument();
    await userEvent.keyboard('{Enter}');
  }
  return { enter, addresses: () => addresses };
}

it('takes the first person for a name, refuses other text, and opens a card from a tag', async () => {
  const { enter, addresses } = await renderInput(false);
  await enter('aisha');
  await enter('nobody');
  await expect.element(page.getByText("“nobody” isn't an email address")).toBeVisible();
  // It can be corrected.
  await userEvent.keyboard('@x.example{Enter}');
  await expect.poll(addresses).toEqual(['aisha.karim@northmere.example', 'nobody@x.example']);
  await page.getByRole('gridcell').getByText('Aisha Karim').click();
  await expect.element(page.getByRole('dialog').getByText('Berth Planner')).toBeVisible();
});

it('keeps half a name when the focus leaves the field, and a form with it is not saved', async () => {
  const { addresses } = await renderInput(false);
  const input = page.getByRole('combobox');
  await input.fill('nobody');
  await userEvent.keyboard('{Tab}');
  await expect.element(input).not.toHaveFocus();
  await expect.element(input).toHaveValue('nobody');
  expect(hasJustRefused()).toBe(true);
  await expect.element(input).toHaveFocus();
  await userEvent.keyboard('@x.example{Tab}');
  await expect.poll(addresses).toEqual(['nobody@x.example']);
  expect(hasJustRefused()).toBe(false);
});

it('names the first pasted texts that are no email address, and keeps the others', async () => {
  const { addresses } = await renderInput(false);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'ann@x.example; quay; bob@x.example; port; berth; crane');
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  page.getByRole('combobox').element().dispatchEvent(paste);
  await expect
    .element(page.getByText(/“quay” isn't an email.*“port” isn't.*“berth” [^“]+, …$/))
    .toBeVisible();
  expect(addresses()).toEqual(['ann@x.example', 'bob@x.example']);
});

it('takes a piece of an address where text is allowed', async () => {
  const { enter, addresses } = await renderInput(true);
  await enter('aisha');
  await expect.poll(addresses).toEqual(['aisha']);
});

it('shows the chosen account and reports another by its id', async () => {
  const onChange = vi.fn();
  const accounts = ['Clara', 'Jonas'].map((label, index) => ({ label, accountId: `id${index}` }));
  await renderFeature(<AccountSelector accountId="id1" accounts={accounts} onChange={onChange} />);
  await expect.element(page.getByTitle('Jonas')).toBeVisible();
  await page.getByRole('combobox').click();
  await page.getByTitle('Clara').click();
  expect(onChange.mock.calls).toEqual([['id0']]);
});
