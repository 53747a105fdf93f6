/*
 * Helpers for browser tests of the people page. Locators find elements by role and accessible
 * name, `openPeople` renders the main window at a people URL, and `pickPeople` works the picker
 * that a test has opened before.
 */
import { renderMainWindow } from 'corvane-testing/feature';
import { expect } from 'vitest';
import { page } from 'vitest/browser';

// Loads both modules before the first test, so a later import of them comes from the module cache.
await import('../tab/PeopleModule.tsx');
await import('../picker/PeopleSelectModal.tsx');

export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
export const node = (name: string) => page.getByRole('treeitem', { name, exact: true });
/**
 * The name is a prefix and is read as a pattern: `row('Anna')` also finds a button named "Anna
 * Berg", and characters such as `(` or `.` keep their regex meaning.
 */
export const row = (name: string) => button(new RegExp(`^${name}`));
export const field = (name: string) => page.getByRole('textbox', { name, exact: true });
export const heading = (name: string) => page.getByRole('heading', { name, exact: true });
export const menuItem = (name: string | RegExp) => page.getByRole('menuitem', { name });
export const see = (text: string | RegExp) =>
  expect.element(page.getByText(text).last()).toBeVisible();

export const refusal = { status: 400 };

export async function openPeople(query: string, options?: Parameters<typeof renderMainWindow>[0]) {
  await page.viewport(1280, 720);
  const opened = await renderMainWindow({ ...options, url: `/people?${query}` });
  // Waits for the navigation tree, so that a test does not act on a page still loading.
  await expect.element(node('VIP contacts')).toBeVisible();
  // Looks the tab up anew at each call, so it gives the state after the latest navigation, or
  // undefined if no tab has a `navType`.
  const getState = () =>
    opened.tabController.tabInfos.find(({ state }) => 'navType' in state)?.state;
  return { ...opened, getState };
}

/** Adds colleagues in the open picker and confirms it. */
export async function pickPeople(...names: string[]) {
  const picker = page.getByRole('dialog').filter({ hasText: 'Address book' }).last();
  for (const name of names) {
    await picker.getByRole('combobox').fill(name);
    await page.getByRole('option', { name: new RegExp(name) }).click();
  }
  await picker.getByRole('button', { name: 'OK' }).click();
}
