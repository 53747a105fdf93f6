/*
 * Answers requests about the features and settings of an account. Features, organization settings
 * and access entries are fixed values. Settings live in two places: the general ones go to the
 * account store, the V2 ones into a record of the mailbox, which is parsed as an object before
 * each use.
 */
import { z } from 'zod';
import { type Answers, answer, jsonText } from './Answer.ts';

const settingsRecord = 'settingsV2';
const defaultSettings = {
  attachmentPreviewOpenMode: 'MODAL',
  mailListPageSizeV2: 0,
  pageDensity: 'COMFORTABLE',
};
const settings = z.record(z.string(), z.unknown());

/** The account's configuration and settings. */
export const accountAnswers: Answers = {
  Features: answer({}, () => ({
    features: [
      { featureKey: 'enableUserQuarantineEntrance', featureValue: 'false' },
      { featureKey: 'uploadNormalAttachmentAvailableFromOrg', featureValue: 'true' },
    ],
  })),

  GrayConfig: answer({}, () => ({
    grayItems: [{ grayKey: 'gray_enable_desktop_offline', grayValue: 'true' }],
  })),

  GetOrganizationSettings: answer({}, () => ({ showAliasesInContactSearch: false })),

  ConditionalAccessCheckMyAccesses: answer({}, () => ({ entries: [] })),

  SettingGeneralUpdateSettings: answer(
    { allSettings: jsonText(settings) },
    ({ allSettings }, { accounts, mailbox }) => {
      accounts.changeSettings(mailbox.account.email, allSettings);
      return {};
    },
  ),

  SettingsV2GetSettings: answer({ keys: z.array(z.string()) }, ({ keys }, { mailbox }) => {
    const stored = settings.parse(mailbox.records.read(settingsRecord) ?? {});
    // Stored values win over the defaults. A key found in neither comes back as undefined.
    const known: Record<string, unknown> = { ...defaultSettings, ...stored };
    return { settings: Object.fromEntries(keys.map((key) => [key, known[key]])) };
  }),

  SettingsV2UpdateSettings: answer({ settings }, (asked, { mailbox }) => {
    const stored = settings.parse(mailbox.records.read(settingsRecord) ?? {});
    // Merged into what is stored, so settings that the request leaves out keep their values.
    mailbox.records.write(settingsRecord, { ...stored, ...asked.settings });
    return {};
  }),
};
