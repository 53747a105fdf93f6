import { type ReactNode, useMemo } from 'react';
import { type Switches, useGlobalEnv, useSwitches } from '../globalConfig/GlobalConfigProvider.tsx';
import { useAppLanguage } from '../host/appLanguage.ts';
import { useReportUserBehavior } from '../operationMonitor/useReportUserBehavior.ts';
import { createSettingsV2Hook } from '../settings/createSettingsV2Hook.ts';
import { parseBrandNames, parseGuidanceFeatures, parseHeaderLinks } from './configParsers.ts';
import { getCalendarNotificationConfig } from './getCalendarNotificationConfig.ts';
import type { PstMailboxes } from './pstMailboxes.ts';
import { resolveBrandName } from './resolveBrandName.ts';

export type ModuleLayoutMode = 'v1' | 'v2-pallwick' | 'v2-vertical-tabs';

export type GuidanceFeature = { title: string; desc: string; videoUrl: string };

const shellSwitches = [
  'enableUserQuarantineEntrance',
  'disableFeedback',
  'disableDrive',
  'disableCalendarEntrance',
  'enableUnlimitedStorage',
  'disableNewMailNotification',
  'halfScreenPreviewAttachmentInModal',
] as const;

export interface ShellFeatures extends Switches<typeof shellSwitches> {
  moduleLayoutMode: ModuleLayoutMode;
  /** The product's name in the current language. */
  brandName?: string;
  officialLogoURL?: string;
  headerCustomLinks: readonly { content?: ReactNode; link?: string }[];
  vipCustomerServiceBaseUrl?: string;
  feedbackMailSubject?: string;
  enableWebMailNewFeatureIntroduction?: boolean;
  getGuidanceFeatures?: () => readonly GuidanceFeature[];
  /** Only a host that embeds the client in a frame of its own has it: the content of the tab bar. */
  tabNavsRender?: (parts: { tabsView: ReactNode }) => ReactNode;
  /** Makes the page announce new mail for so long. On the desktop, the main process does that. */
  desktopNotificationDurationSecond?: number;
  /** While present, the user setting `mailNotifyEnabled` can silence new-mail notifications. */
  mailArriveNotificationSetting?: unknown;
  /** Counts only with `showCalendarNotificationInSetting`. */
  disableCalendarNotification?: boolean;
  showCalendarNotificationInSetting?: boolean;
  pstMailboxes?: PstMailboxes;
  reportUserBehavior?: (behavior: { activity: string; properties?: object }) => unknown;
}

const useNotificationSetting = createSettingsV2Hook(['disableCalendarNotification']);

export function useShellFeatures(): Omit<ShellFeatures, 'moduleLayoutMode'> {
  const { enableCalendarNotificationSwitcher: showCalendarNotificationInSetting } =
    getCalendarNotificationConfig(useGlobalEnv('serviceVersion'));
  const languageKey = useAppLanguage().current.language.key;
  const strings = useGlobalEnv('stringConfig');
  const configured = useMemo(() => {
    const guidance = parseGuidanceFeatures(strings?.guidanceFeatures);
    return {
      brandName: resolveBrandName(languageKey, parseBrandNames(strings?.brandNames)),
      officialLogoURL: strings?.officialLogoUrl,
      headerCustomLinks: parseHeaderLinks(strings?.headerCustomLinks),
      vipCustomerServiceBaseUrl: strings?.vipCustomerServiceUrl,
      getGuidanceFeatures: guidance && (() => guidance),
    };
  }, [strings, languageKey]);

  return {
    ...useSwitches(shellSwitches),
    ...configured,
    reportUserBehavior: useReportUserBehavior(),
    showCalendarNotificationInSetting,
    disableCalendarNotification: useNotificationSetting().settings.disableCalendarNotification,
  };
}
