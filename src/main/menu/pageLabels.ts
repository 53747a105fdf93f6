/*
 * Collects the translated words for a page's edit menu and failure prompts as plain strings, so a
 * language change needs a new call.
 */
import type { TFunction } from 'i18next';
import type { PageLabels } from '../host/index.ts';

export function getTextOfCopyMenu(t: TFunction): string {
  return t('desktop.menu.copy');
}

export function getPageLabels(t: TFunction): PageLabels {
  return {
    cut: t('desktop.menu.cut'),
    copy: getTextOfCopyMenu(t),
    paste: t('desktop.menu.paste'),
    loadFailed: t('prompt.error.network.timeout'),
    retry: t('desktop.startup.tryAgain'),
    close: t('desktop.crash.close'),
  };
}
