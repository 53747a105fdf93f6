/*
 * Serves the account's feature flags, switches, access decisions and settings. What is read comes
 * from built-in defaults overlaid with the account's policy, while reported behavior goes to the
 * mailbox records and settings go to the accounts store. Each handler receives its parameters only
 * after they have passed its shape.
 */
import { getUtcOffsetMinutes } from 'corvane-utils';
import { z } from 'zod';
import { readAccountPolicy } from '../mailbox/accountPolicy.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Handlers, handler, jsonText } from './Handler.ts';

/**
 * Any key and value is accepted, so nothing but the outer object is checked before the settings
 * are stored.
 */
const settings = z.record(z.string(), z.unknown());

/**
 * Values are strings, even for on and off. The account's policy is spread after these, so it can
 * override an entry or add one.
 */
const defaultFeatures = {
  aiMailItemTooltipEnabled: 'true',
  MCPAvailable: 'true',
  MCPAvailableFromOrg: 'true',
  enableClientPasswordV2: 'true',
  enableEditorProofreading: 'true',
  enableMcpTokenExpiration: 'true',
  riskLoginNotificationEnable: 'true',
  settingsUserReportVersion: 'v3',
  enableAIMailSummaryFromOrg: 'true',
  enableAiMailTranslation: 'true',
  enableAiReplyWithSuggestions: 'true',
  enableAiWriting: 'true',
  enableSmartTags: 'true',
  enableIntegratedApps: 'true',
  enableMailRuleV2: 'true',
  enableMailTranslation: 'true',
  mailBodyRendererV2: 'true',
  enableUserQuarantineEntrance: 'true',
  uploadNormalAttachmentAvailableFromOrg: 'true',
};
const defaultGraySwitches = {
  gray_enable_big_attachment_display: 'true',
  gray_enable_calendar_event_tag: 'true',
  gray_online_meeting_providers: 'PALLWICK',
  gray_enable_desktop_offline: 'true',
  gray_enable_pin_tab: 'true',
};

/** The first-generation time zone is written as an id and read as a record. */
function deriveTimeZone(id: unknown) {
  // Without a zone id there is nothing to derive, and the empty object adds nothing to the
  // settings being changed.
  if (typeof id !== 'string') return {};
  const minutes = getUtcOffsetMinutes(Date.now(), id);
  if (minutes.isErr()) throw new ServiceRefusal('timeZone.unknown', `There is no zone ${id}.`);
  // The offset is stored in milliseconds and holds for the moment of the call: 120 minutes become
  // 7200000.
  return { timeZone: { id, offset: minutes.value * 60_000, startDayOfWeek: 1 } };
}

/** The account's configuration and settings. */
export const accountHandlers: Handlers = {
  Features: handler({}, (_, { mailbox }) => ({
    features: Object.entries({ ...defaultFeatures, ...readAccountPolicy(mailbox).features }).map(
      ([featureKey, featureValue]) => ({ featureKey, featureValue }),
    ),
  })),

  GrayConfig: handler({}, (_, { mailbox }) => ({
    grayItems: Object.entries({
      ...defaultGraySwitches,
      ...readAccountPolicy(mailbox).graySwitches,
    }).map(([grayKey, grayValue]) => ({ grayKey, grayValue })),
  })),

  GetOrganizationSettings: handler({}, () => ({ showAliasesInContactSearch: false })),

  ConditionalAccessCheckMyAccesses: handler({}, (_, { mailbox }) => ({
    entries: (readAccountPolicy(mailbox).deniedAccess ?? []).map((key) => ({
      key,
      decision: 'DENY',
    })),
  })),

  ReportUserBehavior: handler(
    { activity: z.string().min(1), properties: settings.optional() },
    (behavior, { mailbox: { records } }) => {
      // An account without a record yet starts from an empty list.
      const earlier = z.array(z.unknown()).parse(records.read('behaviors') ?? []);
      // Keeps at most 100 entries: the newest 99 and the one just reported. When 100 are stored,
      // the oldest is dropped.
      records.write('behaviors', [...earlier.slice(-99), behavior]);
      return {};
    },
  ),

  SettingGeneralUpdateSettings: handler(
    { allSettings: jsonText(settings) },
    ({ allSettings }, { accounts, mailbox }) => {
      // The derived zone is spread last, so it wins over a `timeZone` sent by the client. An
      // unknown zone throws while this argument is built, before any setting is changed.
      accounts.changeSettings(mailbox.account.email, {
        ...allSettings,
        ...deriveTimeZone(allSettings.timeZoneId),
      });
      return {};
    },
  ),
};
