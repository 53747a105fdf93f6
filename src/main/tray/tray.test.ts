/*
 * Checks the tray together with the parts that feed it: the menu builder, the application menu,
 * the translations and the unread count. The host is replaced by recorded calls, so no real icon
 * appears.
 */
import { BridgeModule } from 'desktop-bridge';
import { expect, it, vi } from 'vitest';
import { BridgeChannel } from '#common/bridge/index.ts';
import { AppMenu } from '../menu/AppMenu.ts';
import { composeMenuSections } from '../menu/composeMenuSections.ts';
import { createSetUnreadCountService } from '../service/unreadCount/createSetUnreadCountService.ts';
import { createTranslation } from '../utils/translation.ts';
import { buildTrayMenuV2 } from './buildTrayMenuV2.ts';
import { TrayManager } from './TrayManager.ts';

function createTrayManager(options: Partial<ConstructorParameters<typeof TrayManager>[0]> = {}) {
  const calls = {
    setMenu: vi.fn(),
    setToolTip: vi.fn(),
    setTitle: vi.fn(),
    destroy: vi.fn(),
    on: vi.fn(),
  };
  // Each tray shares the same mocks, so a test can read calls without holding the tray itself.
  const host = { createTray: () => ({ ...calls, isShown: true, isDestroyed: false }) };
  return { ...calls, manager: new TrayManager({ host, image: '', ...options }) };
}

it("keeps the caller's order, and follows the language in the menu and the tooltip", async () => {
  const i18n = createTranslation('en');
  const { t } = i18n;
  i18n.addResourceBundle('fr_FR', 'translation', {
    'desktop.menu.quit': 'Quitter',
    'desktop.menu.about': 'À propos',
  });
  function onLanguageChanged(listener: () => void) {
    i18n.on('languageChanged', listener);
    // The returned function is what the tray calls when it is destroyed; the last assertion relies
    // on it.
    return () => i18n.off('languageChanged', listener);
  }
  const click = vi.fn();
  const menu = new AppMenu(
    () =>
      composeMenuSections(
        buildTrayMenuV2({ quitApp: click, clearCache: undefined, openMainWindow: click }, t),
        [],
        buildTrayMenuV2({ showAboutWindow: click }, t),
      ),
    onLanguageChanged,
  );
  new BridgeModule(BridgeChannel).registerFragment(menu.fragment);
  const send = vi.spyOn(menu.fragment, 'send');
  menu.init();
  const { manager, setToolTip } = createTrayManager({
    getToolTip: () => t('desktop.menu.quit'),
    onLanguageChanged,
  });
  manager.createTray();

  await i18n.changeLanguage('fr_FR');
  // The undefined clearCache yields no item, and the empty middle section adds no second
  // separator. Quit stays first because the caller wrote it first.
  expect(send).toHaveBeenLastCalledWith('entriesChanged', [
    { type: 'normal', key: 'quitApp', label: 'Quitter' },
    { type: 'normal', key: 'openMainWindow', label: 'Ouvrir la fenêtre principale' },
    { type: 'separator' },
    { type: 'normal', key: 'showAboutWindow', label: 'À propos' },
  ]);
  manager.destoryTray();
  await i18n.changeLanguage('en');
  // One call comes from creating the tray and one from the switch to French. The switch back to
  // English adds none, since the tray was removed before it.
  expect(setToolTip.mock.calls).toEqual([['Quit'], ['Quitter']]);
});

// On macOS 9999 is the highest count shown exactly, and 10,000 becomes "9999+". A count of zero
// gives an empty title, and so does Linux for 5.
it.each([
  ['darwin', 0, ''],
  ['darwin', 9999, '9999'],
  ['darwin', 10_000, '9999+'],
  ['linux', 5, ''],
])('on %s, shows %i unread mails as "%s" on a tray created later', (platform, count, text) => {
  const { manager, setTitle } = createTrayManager();
  const setTrayTitle = (title: string) => manager.setTitle(title);
  createSetUnreadCountService({ setTrayTitle, dock: undefined, platform }).setUnreadCount(count);
  manager.createTray();
  // The title was set before any tray existed, so the single call comes from createTray passing on
  // the remembered text.
  expect(setTitle.mock.calls).toEqual([[text]]);
});
