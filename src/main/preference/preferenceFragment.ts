import { serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { DesktopSwitch, PreferenceContract } from '#common/bridge/preference.ts';
import type { AppLanguage } from './appLanguage.ts';

/** The switches that this system has. */
export type DesktopSwitches = Partial<
  Record<DesktopSwitch, { get(): boolean; set(isOn: boolean): void }>
>;

/** Lets pages show and change how the application is set up, and tells all of a new language. */
export function createPreferenceFragment(
  appLanguage: AppLanguage,
  switches: DesktopSwitches,
): BridgeFragment<PreferenceContract> {
  const fragment = new BridgeFragment<PreferenceContract>('preference', {
    async changeLanguage(_event, language) {
      const changed = await appLanguage.changeLanguage(language);
      if (changed.isOk()) fragment.send('languageChanged', language);
      return serializeResult(changed);
    },
    getSwitch: (_event, name) => switches[name]?.get() ?? false,
    setSwitch: (_event, name, isOn) => switches[name]?.set(isOn),
  });
  return fragment;
}
