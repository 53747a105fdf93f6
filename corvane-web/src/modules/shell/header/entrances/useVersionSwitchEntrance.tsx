/*
 * Offers the switch to the newer web client where the configuration allows it. The red dot shows
 * until the switch has been used once in this browser.
 */
import { UpgradeIcon } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FunctionalItem } from '../HeaderFunctionalItem.tsx';

export type VerticalTabsConfig = { canSwitchToWebNext?: boolean };

const guideKey = 'webmail-version-switch-acknowledged';

function switchToWebNext(): void {
  // Any stored value removes the dot, as the entrance tests only for null.
  localStorage.setItem(guideKey, 'true');
  // A handler left in place could hold up the navigation below with a question to the user.
  window.onbeforeunload = null;
  // biome-ignore lint/suspicious/noDocumentCookie: it must be set before the navigation starts.
  document.cookie = 'corvane_ui_version=web-next; Path=/; Max-Age=31536000; SameSite=Lax';
  location.assign('/corvane/entries/v5.1/');
}

export function useVersionSwitchEntrance(config?: VerticalTabsConfig): FunctionalItem | undefined {
  const { t } = useTranslation();
  if (!config?.canSwitchToWebNext) return undefined;
  return {
    key: 'versionSwitch',
    icon: <UpgradeIcon size={16} />,
    title: t('header.versionSwitch'),
    showRedDot: localStorage.getItem(guideKey) === null,
    onClick: switchToWebNext,
  };
}
