/*
 * Opens the preference page as a small fixed dialog, and leaves it to createSingleWindow that
 * there is at most one. What `show` is given is laid over the result of getPageParams and reaches
 * the page in its URL.
 */
import type { TFunction } from 'i18next';
import type { PageParams, PreferencePageParams } from '#common/pageParams/index.ts';
import type { HostSession } from '../host/index.ts';
import type { AppLanguage } from '../preference/appLanguage.ts';
import { getAppName } from '../utils/translation.ts';
import type { SecureWindowFactory } from './createSecureWindow.ts';
import { createSingleWindow, dialogWindowOptions } from './createSingleWindow.ts';

export interface PreferenceWindowController {
  /** Opens the window, or brings the open one to the front. */
  show(support: Omit<PreferencePageParams, keyof PageParams>): Promise<void>;
}

export function createPreferenceWindowController({
  createWindow,
  createIsolatedRendererSession,
  getPageParams,
  appLanguage,
  t,
}: {
  createWindow: SecureWindowFactory;
  appLanguage: AppLanguage;
  createIsolatedRendererSession: (partition: string) => HostSession;
  getPageParams: () => PageParams;
  t: TFunction;
}): PreferenceWindowController {
  return createSingleWindow({
    createWindow,
    getPageParams,
    appLanguage,
    page: 'preferenceWindow',
    // Runs for each new window, and again when the language changes while one is open, so that the
    // title is translated afresh. The second run uses the title alone, yet asks for the session
    // too.
    getOptions: () => ({
      ...dialogWindowOptions,
      width: 284,
      height: 205,
      title: t('desktop.preference.title', { name: getAppName(t) }),
      partition: createIsolatedRendererSession('isolated-window-preference').partition,
      backgroundColor: '#f6f6f6',
    }),
  });
}
