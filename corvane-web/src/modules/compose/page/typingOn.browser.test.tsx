import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  bodyEditor,
  button,
  composePage,
  recipientInput,
  startWriting,
  subjectInput,
  whenBodyFocused,
} from '../testing/composeWindow.ts';

const pressEscape = () => userEvent.keyboard('{Escape}');

async function clickTwice(name: string) {
  await button(name).click();
  await button(name).click();
}

/** What people press while they write, with a mouse. */
const presses: Record<string, () => Promise<unknown>> = {
  'the empty header': () => page.getByRole('banner').click({ position: { x: 220, y: 4 } }),
  'Reminders, and Escape': async () => {
    await button('Reminders').click();
    await expect.element(page.getByRole('dialog', { name: 'Reminders' })).toBeVisible();
    await pressEscape();
  },
  'their own tab': () => page.getByRole('tab', { selected: true }).click(),
  'Save draft': () => button('Save draft').click(),
  'Cc, and Cc again': () => clickTwice('Cc'),
  'Attach, and Attach again': () => clickTwice('Attach'),
  'Link, and Link again': () => clickTwice('Link'),
  'Link, and Escape': () => button('Link').click().then(pressEscape),
  Bold: () => clickTwice('Bold'),
  'a check box': async () => {
    await button('Options').click();
    await page.getByRole('group', { name: 'Options' }).getByText('High priority').click();
  },
};

it('writes on at the caret after a press that takes no text', async () => {
  await startWriting('One two{ArrowLeft}{ArrowLeft}{ArrowLeft}');
  const written: string[] = [];
  for (const press of Object.values(presses)) {
    await press();
    await whenBodyFocused();
    await userEvent.keyboard('x');
    written.push(
      bodyEditor()
        .element()
        .textContent.slice(0, 4 + written.length + 1),
    );
  }
  const expected = Object.keys(presses).map((_, index) => `One ${'x'.repeat(index + 1)}`);
  expect(written).toEqual(expected);
});

it('leaves the keyword of a search out of the text after a look at the reminders', async () => {
  await startWriting('One');
  await button('Reminders').click();
  await expect.element(page.getByRole('dialog', { name: 'Reminders' })).toBeVisible();
  const search = page.getByPlaceholder('Search mail, people and files');
  await search.click();
  await userEvent.keyboard('crane');
  await expect.element(search).toHaveValue('crane');
});

it('writes where the user clicks, over nothing that was selected before', async () => {
  await startWriting('One{Enter}Two');
  const lines = () => [...bodyEditor().element().children].slice(0, 2);
  for (const field of [subjectInput(), recipientInput('To')]) {
    await bodyEditor().click();
    await userEvent.keyboard('{Control>}a{/Control}');
    await field.click();
    const [, second] = lines();
    if (!second) throw new Error('The second line is gone.');
    await userEvent.click(second, { position: { x: 300, y: 5 } });
    await userEvent.keyboard('!');
  }
  expect(lines().map(({ textContent }) => textContent)).toEqual(['One', 'Two!!']);
});

it('leaves the focus to the button that was pressed by key', async () => {
  await startWriting('one');
  const save = composePage().getByRole('button', { name: 'Save draft' });
  save.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(save).toHaveFocus();
});
