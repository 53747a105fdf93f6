/*
 * Renders the settings tab against a test backend and offers short helpers for finding and
 * operating its controls. `renderSettings` comes first in a test: it connects or reuses a backend,
 * lets the test prepare it, and returns the rendered feature with ways to inspect and drive the
 * backend. The locators are looked up anew whenever they are used, so they can be created before
 * their element appears.
 */
import type { RequestKey } from 'corvane-interface';
import { connectTestBackend, sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { type RenderFeatureOptions, renderFeature, useTabViewProps } from 'corvane-testing/feature';
import type { ComponentProps } from 'react';
import { expect } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { SettingsTab } from '../SettingsTab.tsx';

function Tab() {
  const tab: ComponentProps<typeof SettingsTab> = useTabViewProps();
  return (
    <div style={{ height: '100vh' }}>
      <SettingsTab {...tab} />
    </div>
  );
}

export const poll = <Value,>(read: () => Value) => expect.poll(read);

export const shown = (locator: Locator) => expect.element(locator).toBeVisible();
export const gone = (locator: Locator) => expect.element(locator).not.toBeInTheDocument();

/**
 * A question can open on top of another dialog, and the last one is then the one to answer.
 */
export const dialog = () => page.getByRole('dialog').last();
export const text = (content: string | RegExp) => page.getByText(content).first();
export const button = (name: string, within: Pick<Locator, 'getByRole'> = page) =>
  within.getByRole('button', { name, exact: true });
export const textbox = (name: string) => page.getByLabelText(name, { exact: true });
export const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
export const checkbox = (name: string) => page.getByRole('checkbox', { name, exact: true });
/**
 * Finds a row by part of its text, unlike the exact names of `button` and `checkbox`, so a longer
 * name matches as well.
 */
export const row = (name: string) => page.getByRole('row').filter({ hasText: name });

export const pickRadio = (name: string) =>
  page.getByRole('radiogroup').getByText(name, { exact: true }).click();

export async function choose(name: string, option: string | RegExp) {
  await page.getByRole('combobox', { name, exact: true }).click();
  // The list before may still be fading out.
  await page.getByRole('option', { name: option }).last().click();
}

/** Presses Save and waits until the form has nothing left to save. */
export async function save() {
  await button('Save').click();
  await shown(text(/^Saved$/));
  await expect.element(button('Save')).toBeDisabled();
}

/** Opens every page of the menu in turn, and calls back once it has loaded. */
export async function visitEveryPage(onPage: (name: string) => Promise<unknown>) {
  const itemsOf = (name: string) => page.getByRole('navigation', { name }).getByRole('button');
  for (const group of itemsOf('Settings categories').elements()) {
    await userEvent.click(group);
    // Read after the click on the category, so that the entries are those shown for it.
    for (const entry of itemsOf('Settings pages').elements()) {
      await userEvent.click(entry);
      // A page counts as loaded once it contains neither a status element nor a busy region.
      await poll(() =>
        document.querySelector('[data-settings-page] :is([role="status"], [aria-busy="true"])'),
      ).toBeNull();
      await onPage(entry.textContent);
    }
  }
}

export async function switchAccount(email: string, answer?: 'Discard') {
  await button('Switch account').click();
  await page.getByRole('menuitem', { name: email }).click();
  // Needed when unsaved input makes the switch ask first; without an `answer`, no question is
  // expected.
  if (answer) await button(answer, dialog()).click();
  await shown(page.getByTitle(email));
}

/** The settings tab on one page. `prepare` runs before the client starts. */
export async function renderSettings(
  menuId: string | undefined,
  {
    prepare,
    ...options
  }: RenderFeatureOptions & { prepare?: (backend: TestBackend) => Promise<unknown> } = {},
) {
  // Passing the backend of an earlier render keeps its stored data, which lets a test restart the
  // client.
  const backend = options.backend ?? (await connectTestBackend({ accounts: options.accounts }));
  const { control } = backend;
  await prepare?.(backend);
  const rendered = await renderFeature(<Tab />, { ...options, backend, tabState: { menuId } });
  return {
    ...rendered,
    control,
    // A request that was never sent has no entry in the counts, and is reported as 0.
    countRequests: async (key: string) => (await control.countRequests({}))[key] ?? 0,
    // Reads the value at each call, so it can be polled for a later change.
    getUserSetting: () => rendered.sdk.globalConfigSDK.getUserSettingRM().value.userSetting,

    receiveFrom: (email: string) =>
      control.receiveMail({ email: sampleEmail, from: { email }, subject: 'Berth 12' }),
  };
}

/**
 * Refuses the next `times` requests of this kind with status 400. By default that is one, so a
 * retry gets through.
 */
export const failNext = (backend: Pick<TestBackend, 'control'>, request: RequestKey, times = 1) =>
  backend.control.failNext({ request, times, failure: { status: 400 } });
