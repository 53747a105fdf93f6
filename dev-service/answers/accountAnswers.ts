import { z } from 'zod';
import { toUserProfile } from '../wire/webMailRecords.ts';
import { type Answers, answer, jsonText } from './Answer.ts';

const settingsRecord = 'settingsV2';
const defaultSettings = {
  attachmentPreviewOpenMode: 'MODAL',
  mailListPageSizeV2: 0,
  pageDensity: 'COMFORTABLE',
};
const settings = z.record(z.string(), z.unknown());

/** The account's configuration and settings, and who is behind an address. */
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
    const known: Record<string, unknown> = { ...defaultSettings, ...stored };
    return { settings: Object.fromEntries(keys.map((key) => [key, known[key]])) };
  }),

  SettingsV2UpdateSettings: answer({ settings }, (asked, { mailbox }) => {
    const stored = settings.parse(mailbox.records.read(settingsRecord) ?? {});
    mailbox.records.write(settingsRecord, { ...stored, ...asked.settings });
    return {};
  }),

  BatchGetEmailInfo: answer(
    { emails: z.array(z.string()).max(20) },
    ({ emails }, { accounts }) => ({
      infos: emails.map((email) => {
        const account = accounts.find(email);
        return account
          ? { email, name: account.displayName, type: 'USER' }
          : { email, type: 'NOT_FOUND' };
      }),
    }),
  ),

  GetDisplayInfoByEmail: answer({ otherEmail: z.string() }, ({ otherEmail }, { accounts }) => ({
    email: otherEmail,
    displayName: accounts.find(otherEmail)?.displayName ?? otherEmail.split('@')[0],
  })),

  RecipientSetRecipientName: answer(
    {
      recipients: jsonText(z.array(z.object({ email: z.string(), name: z.string().default('') }))),
    },
    ({ recipients }, { accounts }) => ({
      dataList: recipients.map(({ email, name }) => {
        const account = accounts.find(email);
        const type = account ? '1' : '3';
        return { ...toUserProfile({ email, name: account?.displayName ?? name }), type };
      }),
    }),
  ),
};
