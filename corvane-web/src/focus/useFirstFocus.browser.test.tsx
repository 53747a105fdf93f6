import { renderFeature } from 'corvane-testing/feature';
import { useLayoutEffect } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { composeIdAttribute } from './typeAhead.ts';
import { startFormTypeAhead, useFirstFocus } from './useFirstFocus.ts';

function Form() {
  return <input aria-label="Name" ref={useFirstFocus<HTMLInputElement>()} />;
}

const open = <button type="button">New contact</button>;
const search = <input aria-label="Search" />;

it.each([
  { user: 'waits for it', presses: '{Shift}', focused: 'Name' },
  { user: 'is typing elsewhere by then', presses: '{Tab}cran', focused: 'Search' },
])(
  'gives a form that opens late the focus only if the user $user',
  async ({ presses, focused }) => {
    vi.useFakeTimers({ toFake: ['performance'] });
    onTestFinished(() => void vi.useRealTimers());
    const view = (form?: React.ReactNode) => (
      <>
        {open}
        {search}
        {form}
      </>
    );
    const { rerender } = await renderFeature(view());
    await page.getByRole('button', { name: 'New contact' }).click();
    await userEvent.keyboard(presses);
    vi.advanceTimersByTime(3000);
    rerender(view(<Form />));
    await expect.element(page.getByRole('textbox', { name: 'Name' })).toBeVisible();
    await expect.element(page.getByRole('textbox', { name: focused })).toHaveFocus();
  },
);

it.each([
  ['Ann{Tab}Bell', ['Ann', 'Bell']],
  ['{Tab}Bell{Tab}', ['', 'Bell']],
  ['{Shift>}{Tab}{/Shift}Ann{Tab}', ['Ann', '']],
])('fills the fields of a form with "%s", typed before it has opened', async (presses, values) => {
  const { rerender } = await renderFeature(open);
  startFormTypeAhead('contact');
  await userEvent.keyboard(presses);
  rerender(
    <form {...{ [composeIdAttribute]: 'contact' }}>
      <Form />
      <button type="button">Choose</button>
      <input aria-label="Surname" />
    </form>,
  );
  await expect.element(page.getByRole('textbox', { name: 'Surname' })).toHaveFocus();
  const fields = [...document.querySelectorAll('form input')] as HTMLInputElement[];
  expect(fields.map(({ value }) => value)).toEqual(values);
});

it.each([
  ['a letter', () => document.execCommand('insertText', false, 'A'), 'A'],
  [
    'Ctrl+V',
    () =>
      document.activeElement?.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'v', ctrlKey: true }),
      ),
    '',
  ],
])('the form has the focus after %s that was waiting while it opened', async (_, press, value) => {
  const { rerender } = await renderFeature(open);
  let focused: Element | null = null;
  function WaitingKey() {
    useLayoutEffect(() => {
      press();
      queueMicrotask(() => {
        focused = document.activeElement;
      });
    }, []);
    return null;
  }
  startFormTypeAhead('contact');
  rerender(
    <form {...{ [composeIdAttribute]: 'contact' }}>
      <Form />
      <WaitingKey />
    </form>,
  );
  const name = page.getByRole('textbox', { name: 'Name' });
  await expect.element(name).toHaveValue(value);
  expect(focused).toBe(name.element());
});
