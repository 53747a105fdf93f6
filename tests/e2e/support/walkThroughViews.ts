import type { Locator, Page } from 'playwright-core';
import { readCatalogues } from '../../../scripts/translations/catalogueSets.ts';
import { openModule, waitForMail } from './mainWindow.ts';
import { importChosenFile } from './settings.ts';
import { until } from './startApplication.ts';
import {
  type Visit,
  walkThroughMerge,
  walkThroughPstMailbox,
  walkThroughTemplates,
  whenIdle,
} from './walkThroughSteps.ts';

const tabs = (page: Page) => page.getByRole('tablist').first().getByRole('tab');

/**
 * Opens a tab of every kind, while the client speaks English. The file dialog returns a PST file.
 */
export async function openEveryTab(page: Page): Promise<void> {
  await waitForMail(page);
  await page.getByRole('region', { name: 'Inbox' }).getByText('August figures').first().click();
  for (const name of ['Calendar', 'People', 'Groups', 'Drive']) await openModule(page, name);
  await page.getByRole('banner').getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('menuitem', { name: 'All settings' }).click();
  await importChosenFile(page);
  await tabs(page).nth(2).click();
  await page.getByRole('button', { name: 'New contact' }).click();
  await page.getByRole('heading', { name: 'New contact' }).waitFor();
  await tabs(page).nth(1).click();
  await page.getByRole('button', { name: 'New event' }).click();
  await page.getByRole('textbox', { name: 'Title' }).waitFor();
  await page.getByRole('searchbox').fill('crane');
  await page.keyboard.press('Enter');
  await page.getByRole('region', { name: 'Results' }).locator('[data-mail-id]').first().waitFor();
  await tabs(page).first().click();
  await page.getByRole('button', { name: 'Mail merge' }).click();
  await page.getByRole('textbox', { name: 'Message body' }).waitFor();
  await tabs(page).first().click();
  await page.getByRole('button', { name: 'New mail' }).first().click();
  await page.getByRole('textbox', { name: 'Message body' }).waitFor();
}

/** The button, within its tab or settings page, that opens each of the main dialogs. */
const dialogButtons = [
  'calendar.compose.event.pick.people',
  'calendar.compose.event.repeat',
  'calendar.import.external.calendar.title',
  'group.create.group',
  'people.picker.open',
  'setting.delegation.add',
  'setting.exportImport.export.create',
  'settings.copy.mail.mail044007',
  'setting.signature.create.label',
  'ai.mcp.token.create',
];

/** On the settings pages, these ask before anything happens. */
const questionButtons = ['misctext.delete', 'misctext.remove'];

/** Goes through the views of a language; names of controls come from its catalogue. */
export async function walkThroughViews(page: Page, language: string, visit: Visit): Promise<void> {
  const texts: Record<string, string> = {};
  // The pages' own catalogue comes first, and decides.
  for (const { english, translated } of readCatalogues(language).toReversed())
    Object.assign(texts, language === 'en' ? english : translated);
  const t = (key: string) => texts[key] ?? key;
  const walk = { page, t, visit };

  async function openDialogs(view: Locator, name: string, keys = dialogButtons) {
    for (const label of new Set(keys.map(t))) {
      const opener = view
        .getByRole('button', { name: label, exact: true })
        .and(page.locator(':enabled:visible'));
      if ((await opener.count()) === 0) continue;
      const dialogs = page.locator('[role="dialog"]:visible');
      await opener.first().click();
      // Over a button of the dialog, it would open a tooltip, which takes the Escape key.
      await page.mouse.move(0, 0);
      // Larger forms take the place of the page.
      await until(label, async () => (await dialogs.count()) > 0 || (await opener.count()) === 0);
      await whenIdle(page);
      await visit(`${name}, ${label}`);
      await page.keyboard.press('Escape');
      await until('the end of the dialog', async () => (await dialogs.count()) === 0);
    }
  }

  const count = await tabs(page).count();
  for (let index = 0; index < count; index++) {
    const tab = tabs(page).nth(index);
    await tab.click();
    const name = `tab ${index + 1}`;
    const panel = page.locator(`[id="${await tab.getAttribute('aria-controls')}"]`);
    await whenIdle(page);
    await visit(name);
    if ((await settingsMenu(panel, t('setting.menu.groups')).count()) === 0) {
      await openDialogs(panel, name);
      if (index === count - 2) {
        // Its other menus are those of a mail.
        await walkThroughMerge(walk, panel);
        continue;
      }
      if (index === count - 1) await walkThroughTemplates(walk, panel);
      // All editors have the same toolbar.
      const isRepeated = index < count - 1;
      await openPopups(page, panel, name, visit, isRepeated ? ':not([role="toolbar"] *)' : '');
      continue;
    }
    for (const group of await settingsMenu(page, t('setting.menu.groups'))
      .getByRole('button')
      .all()) {
      await group.click();
      const entries = settingsMenu(page, t('setting.menu.pages')).getByRole('button');
      for (const entry of await entries.all()) {
        await entry.click();
        const content = page.locator('[data-settings-page]');
        await content.getByRole('heading', { level: 2 }).waitFor();
        await whenIdle(page);
        const pageName = `settings, ${await entry.innerText()}`;
        await visit(pageName);
        await openDialogs(content, pageName, [...dialogButtons, ...questionButtons]);
      }
    }
  }
  const banner = page.getByRole('banner');
  await openDialogs(banner, 'header', ['search.advanced']);
  await openPopups(page, banner, 'header', visit);
  await tabs(page).first().click();
  await walkThroughPstMailbox(walk);
}

const settingsMenu = (parent: Page | Locator, name: string) =>
  parent.getByRole('navigation', { name, exact: true });

/** Opens each menu and panel that a view's buttons announce, and closes it with Escape. */
async function openPopups(page: Page, view: Locator, name: string, visit: Visit, which = '') {
  const openers = view.locator(`button[aria-haspopup]${which}:visible:enabled`);
  // In a narrow window, Escape also closes the reading pane with its buttons.
  for (let index = 0; index < (await openers.count()); index++) {
    const opener = openers.nth(index);
    const label = (await opener.getAttribute('aria-label')) ?? (await opener.innerText());
    const isOpen = await opener.click({ timeout: 1000 }).then(
      () => true,
      () => false,
    );
    if (!isOpen) continue;
    await whenIdle(page);
    await visit(`${name}, ${label}`);
    await page.keyboard.press('Escape');
  }
}
