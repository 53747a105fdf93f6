import { parsePayloadToConfig } from 'corvane-utils';
import { useMemo } from 'react';
import {
  useFeatures,
  useGlobalEnv,
  useUserSetting,
} from '../globalConfig/GlobalConfigProvider.tsx';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';
import { useAppLanguage } from '../host/appLanguage.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';
import { useReportUserBehavior } from '../operationMonitor/useReportUserBehavior.ts';
import { useRendererPreference } from '../rendererPreference/useRendererPreference.tsx';
import { createSettingsV2Hook } from '../settings/createSettingsV2Hook.ts';
import {
  parseBrandNames,
  parseFontFamilyFromJson,
  parseHeaderLinks,
  parseProxyAccessSettingsConfig,
  parseSharedContactsConfig,
} from './configParsers.ts';
import { createGetMailBodyWatermark } from './createGetMailBodyWatermark.ts';
import { createTranslator } from './createTranslator.ts';
import type { FeatureSet } from './FeatureSet.ts';
import { getCalendarNotificationConfig } from './getCalendarNotificationConfig.ts';
import { resolveBrandName } from './resolveBrandName.ts';
import { useSecurityFeatures } from './useSecurityFeatures.ts';

const useSettings = createSettingsV2Hook(['pageDensity', 'disableCalendarNotification']);

/** The part of the feature set that follows from the account's server configuration. */
export function useFeatureSetValueFromGlobalConfig(): Partial<FeatureSet> {
  const languageKey = useAppLanguage().current.language.key;
  const ability = useServerAbility();
  const { enableCalendarNotificationSwitcher } = getCalendarNotificationConfig(
    useGlobalEnv('serviceVersion'),
  );
  const security = useSecurityFeatures();
  const strings = useGlobalEnv('stringConfig');
  const hasQuarantine = useFeatures('enableUserQuarantineEntrance') === 'true';
  const enableMailRuleV2 = useFeatures('enableMailRuleV2') === 'true';
  const hasAiSummary = useFeatures('enableAIMailSummaryFromOrg') === 'true';
  const groupsMailsByDate = useFeatures('mailListDefaultSortByDateDesc') === 'true';
  const groupsSessionsByDate = useFeatures('sessionListDefaultSortByDateDesc') === 'true';
  const hasSharedContacts = useFeatures('sharedContactsAvailableFromOrg') !== 'false';

  const mayAddColleagues = useFeatures('enableAddContactsFromOrg') !== 'false';
  const reportUserBehavior = useReportUserBehavior();

  const prefersContactNames = useUserSetting('priorDisplayNameRcpType') !== '0';
  const hasTranslation = useFeatures('enableMailTranslation') === 'true';
  const enableAiMailTranslation = useFeatures('enableAiMailTranslation') === 'true';
  const sdk = useCoreSDK();
  const { requestClient } = sdk;
  const translator = useMemo(
    () => (hasTranslation ? createTranslator(requestClient) : undefined),
    [hasTranslation, requestClient],
  );

  const { result } = useSettings();
  const settings = result?.isOk() ? result.value : undefined;
  const density = useRendererPreference()?.pageDensity ?? settings?.pageDensity;
  const isCompact = ability.mailPageDensity && density === 'COMPACT';
  const disableCalendarNotification = settings?.disableCalendarNotification;

  const parsed = useMemo(() => {
    const { watermark, extraFonts, proxyAccessSettings, sharedContacts } = strings ?? {};
    return {
      watermarkConfig: watermark ? parsePayloadToConfig(watermark) : undefined,
      extraFontFamilies: extraFonts ? parseFontFamilyFromJson(extraFonts) : undefined,
      proxyAccessSettings: parseProxyAccessSettingsConfig(proxyAccessSettings),
      sharedContactsConfig: sharedContacts ? parseSharedContactsConfig(sharedContacts) : undefined,
      headerCustomLinks: parseHeaderLinks(strings?.headerCustomLinks),
      vipCustomerServiceBaseUrl: strings?.vipCustomerServiceUrl,
      brandName: resolveBrandName(languageKey, parseBrandNames(strings?.brandNames)),
    };
  }, [strings, languageKey]);

  const { watermarkConfig: config } = parsed;
  const email = useUserSetting('email');
  const displayName = useUserSetting('displayName');
  const getMailBodyWatermark = useMemo(
    () =>
      config && email
        ? createGetMailBodyWatermark({ config, user: { email, displayName }, sdk })
        : undefined,
    [config, email, displayName, sdk],
  );

  return useMemo(
    () => ({
      ...parsed,
      ...security,
      getMailBodyWatermark,
      translator,
      enableAiMailTranslation,
      mailPageDensity: isCompact ? 'COMPACT' : 'COMFORTABLE',
      enableEventReminderEdit: ability.updateEventRemindersAPI,
      enableTimeZoneV2: ability.timeZoneV2Setting,
      needRequestDisplayNameFromContacts: ability.getDisplayInfoByEmailAPI && prefersContactNames,
      showCalendarNotificationInSetting: enableCalendarNotificationSwitcher,
      disableCalendarNotification,
      enableV2DepartmentAPI: ability.departmentAPI,
      enableContactCustomFields: ability.departmentAPI,
      enableGetMeetingRoomByKeyword: ability.meetingRoomAPI,
      enableGetSuggestionMeetingRoom: ability.meetingRoomAPI,
      enableAddContactsFromOrg: mayAddColleagues,
      reportUserBehavior,
      enableMailRuleV2,
      enableUserQuarantineEntrance: hasQuarantine,
      enableAIMailSummaryFromOrg: hasAiSummary,
      sharedContactsAvailableFromOrg: hasSharedContacts,
      mailListDefaultSortByDateDesc: groupsMailsByDate,
      sessionListDefaultSortByDateDesc: groupsSessionsByDate,
    }),
    [
      parsed,
      security,
      getMailBodyWatermark,
      translator,
      enableAiMailTranslation,
      isCompact,
      prefersContactNames,
      ability,
      enableCalendarNotificationSwitcher,
      disableCalendarNotification,
      enableMailRuleV2,
      hasQuarantine,
      hasAiSummary,
      hasSharedContacts,
      mayAddColleagues,
      reportUserBehavior,
      groupsMailsByDate,
      groupsSessionsByDate,
    ],
  );
}
