import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createSettingMenus } from './menu/createSettingMenus.ts';
import { filterMenus, resolveActiveMenu } from './menu/menuTree.ts';
import {
  button,
  dialog,
  gone,
  renderSettings,
  row,
  shown,
  toggle,
  visitEveryPage,
} from './testing/renderSettings.tsx';

const groups = () => page.getByRole('navigation', { name: 'Settings categories' });
const entries = () => page.getByRole('navigation', { name: 'Settings pages' });
const title = (name: string) => page.getByRole('heading', { level: 2, name, exact: true });

it('selects the requested entry, or the first one when the menu lacks it', () => {
  const [first, ...others] = createSettingMenus({
    popSettingTitleKey: 'setting.mailSettings.popImap',
  });
  const onePage = first ? [{ ...first, id: 'single', children: 'alone' }, first, ...others] : [];
  const menus = filterMenus(onePage, (id) => ['alone', 'log', 'smime', 'signature'].includes(id));
  expect(menus.map(({ id }) => id)).toEqual(['single', 'account-and-security', 'mail']);
  expect(resolveActiveMenu(menus, 'smime')).toEqual({
    groupMenuId: 'account-and-security',
    menuId: 'smime',
  });
  expect(resolveActiveMenu(menus, 'blacklist')).toEqual({ groupMenuId: 'single', menuId: 'alone' });
  expect(resolveActiveMenu(menus.slice(1), undefined)?.menuId).toBe('log');
  expect(resolveActiveMenu([], 'log')).toBeUndefined();
});

it('opens from the quick settings and moves through the menu by keyboard', async () => {
  const { history } = await renderMainWindow();
  await button('Settings', page.getByRole('banner')).click();
  await page.getByRole('menuitem', { name: 'Quick settings' }).click();
  await button('All settings').click();
  await shown(title('Accounts'));

  button('Account and security', groups()).element().focus();
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}');
  await shown(title('POP and IMAP'));
  await userEvent.keyboard('{Tab}{End}{Enter}');
  await shown(title('Proofreading'));

  await button('Mail', groups()).click();
  history.go(-1);
  await shown(title('POP and IMAP'));
});

it('asks before unsaved edits are lost to another page, a closed tab or Back', async () => {
  const { history } = await renderMainWindow({ url: '/settings?menuId=signature' });
  await button('Spam filter', entries()).click();
  await toggle('Daily report').click();
  history.go(-1);
  await button('Keep editing', dialog()).click();
  await gone(dialog());
  await expect.element(button('Save')).toBeEnabled();
  await button('Signatures', entries()).click();
  await shown(dialog());
  history.go(-1);
  await expect.poll(() => history.location.search).toContain('menuId=anti-spam');
  await button('Keep editing', dialog()).click();
  await gone(dialog());
  page.getByRole('tab', { name: 'Settings' }).element().focus();
  await userEvent.keyboard('{Delete}');
  await button('Keep editing', dialog()).click();
  await gone(dialog());
  await expect.element(button('Save')).toBeEnabled();

  await button('Signatures', entries()).click();
  await button('Discard', dialog()).click();
  await shown(title('Signatures'));
});

it('has no accessibility faults on any page', async () => {
  await renderSettings('time-zone');
  await shown(button('Integrated apps', entries()));
  const faults: string[] = [];
  await visitEveryPage(async () => faults.push(...(await findAccessibilityFaults())));
  expect(faults).toEqual([]);
});

it('lists the accounts and logs one out', async () => {
  await renderSettings(undefined, { accounts: [sampleEmail, colleagueEmail] });
  await expect.element(row(sampleEmail)).toMatchTextContent('Primary');
  await button('Sign out', row(colleagueEmail)).click();
  await expect.element(button('Sign out', row(sampleEmail))).toBeDisabled();
  await button('Remove', dialog()).click();
  await gone(row(colleagueEmail));
});
