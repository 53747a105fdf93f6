import { z } from 'zod';
import { type Handlers, handler, jsonText } from './Handler.ts';

const settingsRecord = 'settingsV2';
const defaultSettings = {
  attachmentPreviewOpenMode: 'MODAL',
  mailListPageSizeV2: 0,
  pageDensity: 'COMFORTABLE',
};
const settings = z.record(z.string(), z.unknown());

/** The account's configuration and settings. */
export const accountHandlers: Handlers = {
  Features: handler({}, () => ({
    features: [
      { featureKey: 'enableUserQuarantineEntrance', featureValue: 'false' },
      { featureKey: 'uploadNormalAttachmentAvailableFromOrg', featureValue: 'true' },
    ],
  })),

  GrayConfig: handler({}, () => ({
    grayItems: [{ grayKey: 'gray_enable_desktop_offline', grayValue: 'true' }],
  })),

  GetOrganizationSettings: handler({}, () => ({ showAliasesInContactSearch: false })),

  ConditionalAccessCheckMyAccesses: handler({}, () => ({ entries: [] })),

  SettingGeneralUpdateSettings: handler(
    { allSettings: jsonText(settings) },
    ({ allSettings }, { accounts, mailbox }) => {
      accounts.changeSettings(mailbox.account.email, allSettings);
      return {};
    },
  ),

  SettingsV2GetSettings: handler({ keys: z.array(z.string()) }, ({ keys }, { mailbox }) => {
    const stored = settings.parse(mailbox.records.read(settingsRecord) ?? {});
    const known: Record<string, unknown> = { ...defaultSettings, ...stored };
    return { settings: Object.fromEntries(keys.map((key) => [key, known[key]])) };
  }),

  SettingsV2UpdateSettings: handler({ settings }, (parameters, { mailbox }) => {
    const stored = settings.parse(mailbox.records.read(settingsRecord) ?? {});
    mailbox.records.write(settingsRecord, { ...stored, ...parameters.settings });
    return {};
  }),
};
