/*
 * Drives the settings tab through its accessible names. `openSettings` has to come first, since
 * the other steps look for the two navigation lists that the tab shows: a group is chosen in one,
 * then a page in the other.
 */
import type { Page } from 'playwright-core';

export const settingsGroups = (page: Page) =>
  page.getByRole('navigation', { name: 'Settings categories' }).getByRole('button');

export const settingsEntries = (page: Page) =>
  page.getByRole('navigation', { name: 'Settings pages' }).getByRole('button');

/** Opens the settings tab from the gear in the title bar. */
export async function openSettings(page: Page): Promise<void> {
  await page.getByRole('banner').getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('menuitem', { name: 'Quick settings' }).click();
  await page.getByRole('button', { name: 'All settings' }).click();
  await settingsGroups(page).first().waitFor();
}

export async function goToSettingsPage(page: Page, group: string, entry: string): Promise<void> {
  await settingsGroups(page).getByText(group, { exact: true }).click();
  await settingsEntries(page).getByText(entry, { exact: true }).click();
}

/** Imports the PST file that the file dialog returns. */
export async function importChosenFile(page: Page): Promise<void> {
  await goToSettingsPage(page, 'Local data', 'Imported mailboxes');
  await page.getByRole('button', { name: 'Import PST file' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Browse…' }).click();
  // The size appears once a file is chosen; "12 KB" and "3MB" match, but "512 B" would not.
  await dialog.getByText(/\d ?[KM]B/).waitFor();
  await dialog.getByRole('button', { name: 'Import', exact: true }).click();
  // Returns only when the table reports the import, so callers can rely on its result.
  await page.getByRole('cell', { name: 'Imported', exact: true }).waitFor();
}
