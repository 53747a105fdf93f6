import type { SerializedResult } from 'corvane-err-utils';

/** A switch of the desktop itself, which only some systems have. */
export type DesktopSwitch = 'openAtLogin' | 'hideStatusBarIcon';

/** How a user has set the application up on this machine. */
export interface PreferenceContract {
  methods: {
    /** Changes the language of the whole application to that of a locale key. */
    changeLanguage(language: string): SerializedResult;
    getSwitch(name: DesktopSwitch): boolean;
    setSwitch(name: DesktopSwitch, isOn: boolean): void;
  };
  events: { languageChanged: [language: string] };
}
