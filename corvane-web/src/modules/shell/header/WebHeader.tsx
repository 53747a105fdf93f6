/*
 * Assembles the browser header from three columns: the logo, a search box for the window's default
 * account, and the entrances. Hooks supply the optional entrances, and those that return undefined
 * are left out. The rest go to the functional area together with the settings props, between the
 * custom links and the account panel.
 */
import { HeaderIconButton } from 'corvane-component';
import type { CSSProperties } from 'react';
import { MailAvatar } from '#web/components/index.ts';
import { useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AccountTips } from './AccountTips.tsx';
import {
  useAdminAppEntrance,
  useClientDownloadEntrance,
  useVipServiceEntrance,
} from './entrances/linkEntrances.tsx';
import { useLocalDataIndicator } from './entrances/useLocalDataIndicator.tsx';
import { useNotificationEntrance } from './entrances/useNotificationEntrance.tsx';
import { useQuarantineEntrance } from './entrances/useQuarantineEntrance.tsx';
import {
  useVersionSwitchEntrance,
  type VerticalTabsConfig,
} from './entrances/useVersionSwitchEntrance.tsx';
import { FunctionalArea } from './FunctionalArea.tsx';
import { HeaderCustomLinks } from './HeaderCustomLinks.tsx';
import { HeaderPanel } from './HeaderPanel.tsx';
import { HeaderContainer, HeaderParts } from './HeaderParts.tsx';
import { LogoArea } from './LogoArea.tsx';
import { SearchArea } from './SearchArea.tsx';
import type { SettingsEntranceProps } from './SettingsEntrance.tsx';

/** The header of the client when it runs in a browser. */
export function WebHeader({
  style,
  verticalTabsConfig,
  showLogo = true,
  searchMaxWidth,
  ...settings
}: Omit<SettingsEntranceProps, 'feedbackInDropdown'> & {
  style?: CSSProperties;
  verticalTabsConfig?: VerticalTabsConfig;
  /**
   * When false, the logo's column stays but is empty, so the search box keeps its place.
   */
  showLogo?: boolean;
  /**
   * In pixels. Without it, the search box fills its column.
   */
  searchMaxWidth?: number;
}) {
  const { t } = useTranslation();
  // Read through hooks, so a changed name or picture reaches the account button on the next
  // render.
  const user = {
    displayName: useUserSetting('displayName'),
    displayEmail: useUserSetting('loginEmail'),
    avatarAddr: useUserSetting('avatarAddr'),
  };
  // All these hooks run on every render, whatever they return; calling one under a condition would
  // break React's hook order. Their order in the array is the order in which the items are passed
  // on, so filtering moves later items up without rearranging them.
  const items = [
    useVersionSwitchEntrance(verticalTabsConfig),
    useLocalDataIndicator(),
    useAdminAppEntrance(),
    useQuarantineEntrance(),
    useVipServiceEntrance(),
    useNotificationEntrance(),
    useClientDownloadEntrance(),
  ].filter((item) => item !== undefined);

  return (
    <HeaderContainer style={style}>
      <HeaderParts
        main={showLogo && <LogoArea />}
        middle={
          <div style={{ flex: 1, maxWidth: searchMaxWidth }}>
            <SearchArea />
          </div>
        }
        extra={
          <>
            <HeaderCustomLinks />
            <FunctionalArea {...settings} feedbackInDropdown functionalItems={items} />
            <HeaderPanel label={t('shell.accounts')} content={<AccountTips />}>
              <HeaderIconButton
                title={t('shell.accounts')}
                icon={<MailAvatar {...user} size={28} />}
              />
            </HeaderPanel>
          </>
        }
      />
    </HeaderContainer>
  );
}
