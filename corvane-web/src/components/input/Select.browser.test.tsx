import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '../testing/renderInKit.tsx';
import { Select } from './Select.tsx';

it('tells screen readers which value is chosen', async () => {
  const options = [5, 15].map((value) => ({ value, label: `${value} min before` }));
  await renderInKit(<Select aria-label="Reminder" defaultValue={15} options={options} />);
  const select = page.getByRole('combobox', { name: 'Reminder' });
  await expect.element(select).toHaveAccessibleDescription('15 min before');
  await select.click();
  await page.getByTitle('5 min before', { exact: true }).click();
  await expect.element(select).toHaveAccessibleDescription('5 min before');
});

it('keeps an entry that is added by a double click', async () => {
  const options = ['Harbour View', 'Chart Room'].map((value) => ({ value }));
  await renderInKit(<Select aria-label="Room" mode="multiple" options={options} />);
  await page.getByRole('combobox', { name: 'Room' }).click();
  await page.getByTitle('Chart Room').dblClick();
  await expect.element(page.getByTitle('Chart Room')).toHaveLength(2);
});

it.each([
  ['the mouse', '15 min before'],
  ['an arrow key', '30 min before'],
])('leads on by Tab from a list in which %s has marked an entry', async (marker, expected) => {
  const options = [5, 15, 30].map((value) => ({ value, label: `${value} min before` }));
  await renderInKit(
    <>
      <Select aria-label="Reminder" defaultValue={15} options={options} />
      <input aria-label="Location" />
    </>,
  );
  const select = page.getByRole('combobox', { name: 'Reminder' });
  await select.click();
  if (marker === 'the mouse') await page.getByTitle('5 min before', { exact: true }).hover();
  else await userEvent.keyboard('{ArrowDown}');
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('textbox', { name: 'Location' })).toHaveFocus();
  await expect.element(select).toHaveAccessibleDescription(expected);
});
