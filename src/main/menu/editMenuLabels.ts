/*
 * Looks up the edit menu's labels, in whatever language t uses at the time of the call.
 */
import type { TFunction } from 'i18next';
import type { EditMenuLabels } from '../host/index.ts';

export function getTextOfCopyMenu(t: TFunction): string {
  return t('desktop.menu.copy');
}

export function getEditMenuLabels(t: TFunction): EditMenuLabels {
  return { cut: t('desktop.menu.cut'), copy: getTextOfCopyMenu(t), paste: t('desktop.menu.paste') };
}
