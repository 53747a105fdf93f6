import { err, ok } from 'corvane-err-utils';
import { beforeAll, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { BRIDGE_NAMESPACE } from '#common/bridge/index.ts';
import { renderInKit } from '#web/components/testing/renderInKit.tsx';
import { AppLanguageContext } from '#web/hooks/index.ts';
import type { PreferencePage } from './PreferencePage.tsx';

const switches = new Map([['hideStatusBarIcon', true]]);
const supportedLangs = [
  { key: 'en', name: 'English' },
  { key: 'fr_FR', name: 'Français' },
];
const changeAppLanguage = vi.fn();
let Page: typeof PreferencePage;

beforeAll(async () => {
  async function invoke(_namespace: string, method: string, [name, isOn]: [string, boolean]) {
    if (method === 'setSwitch') switches.set(name, isOn);
    return switches.get(name) ?? false;
  }
  vi.stubGlobal(BRIDGE_NAMESPACE, { invoke, on: () => () => undefined });
  // The bridge must exist before a page's own scripts run.
  ({ PreferencePage: Page } = await import('./PreferencePage.tsx'));
});

function open(support: boolean) {
  const current = { language: { key: 'en', name: 'English' } };
  return renderInKit(
    <AppLanguageContext value={{ current, changeAppLanguage }}>
      <Page
        language="en"
        supportedLangs={supportedLangs}
        supportOpenAtLogin={support}
        supportHideStatusBarIcon={support}
      />
    </AppLanguageContext>,
  );
}

it('shows and sets the switches that the system has, all without scrolling', async () => {
  await page.viewport(284, 205);
  await open(true);
  const atLogin = page.getByRole('checkbox', { name: 'Open when you log in' });
  const hidden = page.getByRole('checkbox', { name: /^Hide/ });
  await expect.element(hidden).toBeChecked();
  await atLogin.click();
  await expect.element(atLogin).toBeChecked();
  expect(switches.get('openAtLogin')).toBe(true);
  expect(document.documentElement.scrollHeight).toBe(205);
});

it('says when a language can not be kept', async () => {
  await page.viewport(284, 205);
  await open(false);
  expect(page.getByRole('checkbox').elements()).toEqual([]);
  changeAppLanguage.mockResolvedValueOnce(err({ code: 'DISK_FULL', reason: 'x' }));
  await page.getByRole('radio', { name: 'Français' }).click();
  expect(changeAppLanguage).toHaveBeenCalledWith('fr_FR');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/DISK_FULL/);
  changeAppLanguage.mockResolvedValueOnce(ok());
  await page.getByRole('radio', { name: 'Français' }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
