import { sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { type Locator, page, userEvent } from 'vitest/browser';
import { button, gone, poll, renderSettings, textbox } from '../../testing/renderSettings.tsx';

export const group = (name: string) => page.getByRole('group', { name, exact: true });

export const renderRules = (
  generation: 1 | 2,
  options: Parameters<typeof renderSettings>[1] = {},
) =>
  renderSettings('mail-filter-rule-list', {
    ...options,
    features: { enableMailRuleV2: generation === 2 },
  });

export const readMessageRules = async (backend: TestBackend, email = sampleEmail) =>
  (await backend.requestAs(email, 'SettingsGetUserMessageRules', {})).rules ?? [];

export const readFilterRules = async (backend: TestBackend) =>
  (await backend.requestAs(sampleEmail, 'SettingsGetMailFilterRules', {})).filters ?? [];

export async function select(within: Locator, name: string, option: string) {
  await within.getByRole('combobox', { name, exact: true }).click();
  await page.getByRole('option', { name: option, exact: true }).last().click();
  await poll(() => page.getByRole('option').elements().length).toBe(0);
}

export async function enter(field: Locator, value: string) {
  await field.fill(value);
  await userEvent.keyboard('{Enter}');
}

export async function pickFolder(name: string) {
  await page.getByRole('combobox', { name: 'Folder', exact: true }).click();
  await page.getByText(name, { exact: true }).last().click();
}

export const nameField = () => textbox('Rule name');

export async function saveRule() {
  await button('Save').last().click();
  await gone(nameField());
}

export async function readSubjectsIn(backend: TestBackend, folderId: string | undefined) {
  const query = JSON.stringify({ folderId });
  const range = { query, offset: 0, length: 100 };
  const { dataList } = await backend.requestAs(sampleEmail, 'MailQueryMailList', range);
  return dataList.map(({ subject }) => subject);
}
