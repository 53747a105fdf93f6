import type { Locator, Page } from 'playwright-core';

/** The avatar in the title bar, which is named after the primary account. */
export const accountButton = (page: Page, name = 'Clara Whitfield') =>
  page.getByRole('banner').getByRole('button', { name });

export const inboxRows = (page: Page) =>
  page.getByRole('region', { name: 'Inbox' }).locator('[data-mail-id], [data-session-id]');

export const tab = (page: Page, name: string) =>
  page.getByRole('tablist', { name: 'Open tabs' }).getByRole('tab', { name, exact: true });

export const offlineTag = (page: Page) =>
  page.getByRole('banner').getByRole('button', { name: 'Offline' });

/** Waits until the window shows mail and reports no connection problem. */
export async function waitForMail(page: Page): Promise<void> {
  await inboxRows(page).first().waitFor({ state: 'attached' });
  await offlineTag(page).waitFor({ state: 'detached' });
}

/**
 * The page itself reloads: the host would take a reload that only the browser knows of for a user
 * who closes the window.
 */
export async function reloadPage(page: Page): Promise<void> {
  const loaded = page.waitForEvent('domcontentloaded');
  await page.evaluate(() => void setTimeout(() => location.reload()));
  await loaded;
}

/** Opens a module, such as "Calendar", from the module menu. */
export async function openModule(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Apps' }).click();
  await page.getByRole('menuitem', { name }).click();
}

/** Starts the service and presses Retry, which goes away if the client reconnects first by itself. */
export async function retryOnceBack(
  retry: Locator,
  startService: () => Promise<unknown>,
): Promise<void> {
  const button = await retry.elementHandle();
  await startService();
  await button?.evaluate((element: HTMLElement) => element.click());
}
