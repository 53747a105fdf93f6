/*
 * Builds the settings button of the header and its dropdown menu. Each possible entry is listed
 * with an action that may be absent, and the menu keeps only the entries that have one, so
 * configuration and props decide what the user sees. The theme modal is rendered next to the
 * button, outside the menu.
 */
import {
  FeedbackIcon,
  HelpIcon,
  LogIcon,
  SettingIcon,
  SidebarIcon,
  ThemeIcon,
  TutorialIcon,
} from 'corvane-component';
import { useApp, useGlobalEnv, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { HeaderFunctionalItem, RedBadge } from './HeaderFunctionalItem.tsx';
import { useThemeSettingModal } from './theme/useThemeSettingModal.tsx';
import { useOpenFeedbackPage } from './useOpenFeedbackPage.ts';

export type SettingsEntranceProps = {
  onOpenQuickSetting: () => void;
  feedbackInDropdown?: boolean;
  onShowNewFeature?: () => void;
  /**
   * Puts the dot on the header button as well as on the new-feature entry, so that it can be
   * noticed while the menu is closed.
   */
  newFeatureMenuRedDot?: boolean;
};

export function SettingsEntrance({
  onOpenQuickSetting,
  feedbackInDropdown,
  onShowNewFeature,
  newFeatureMenuRedDot,
}: SettingsEntranceProps) {
  const { t } = useTranslation();
  const { openLinkExternal } = useUserAgent();
  const { openSetting } = useApp().settings;
  const { updateLogLink, helpLink } = useGlobalEnv('stringConfig') ?? {};
  const isHelpDisabled = useGlobalEnv('booleanConfig')?.helpCenterDisable;
  const { openFeedbackPage } = useOpenFeedbackPage();
  const { showThemeModal, modalPlaceholder } = useThemeSettingModal();
  // Returns undefined instead of a handler when there is no address, which removes the entry from
  // the menu.
  const openLink = (url?: string) => (url ? () => openLinkExternal({ url }) : undefined);

  // The order here is the order in the menu. To hide an entry, give it a falsy action: with
  // feedbackInDropdown unset or helpCenterDisable true, the feedback or help entry drops out.
  const entries = [
    {
      key: 'quickSettings',
      Icon: SidebarIcon,
      label: t('setting.quick.title'),
      action: onOpenQuickSetting,
    },
    {
      key: 'settings',
      Icon: SettingIcon,
      label: t('setting.mailSettings.view.more'),
      action: openSetting,
    },
    { key: 'theme', Icon: ThemeIcon, label: t('setting.theme.menu.title'), action: showThemeModal },
    {
      key: 'newFeature',
      Icon: TutorialIcon,
      label: (
        <>
          {t('setting.new.feature.menu.title')}
          {newFeatureMenuRedDot && <RedBadge style={{ marginBlock: 0 }} />}
        </>
      ),
      action: onShowNewFeature,
    },
    {
      key: 'update-log',
      Icon: LogIcon,
      label: t('setting.updatelog.menu.title'),
      action: openLink(updateLogLink),
    },
    {
      key: 'feedback',
      Icon: FeedbackIcon,
      label: t('misctext.feedback'),
      action: feedbackInDropdown && openFeedbackPage,
    },
    {
      key: 'help',
      Icon: HelpIcon,
      label: t('setting.help.menu.title'),
      action: !isHelpDisabled && openLink(helpLink),
    },
  ];

  // Each action is called without arguments, so the menu's click event doesn't reach callbacks
  // such as openSetting. Icon and action are taken out of the entry, and the remaining key and
  // label go to the menu as they are.
  return (
    <>
      <HeaderFunctionalItem
        title={t('shell.module.settings')}
        icon={<SettingIcon size={16} />}
        showRedDot={newFeatureMenuRedDot}
        menu={entries.flatMap(({ Icon, action, ...entry }) =>
          action ? { ...entry, icon: <Icon size={16} />, onClick: () => action() } : [],
        )}
      />
      {modalPlaceholder}
    </>
  );
}
