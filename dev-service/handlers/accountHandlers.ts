import { z } from 'zod';
import { type Handlers, handler, jsonText } from './Handler.ts';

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
};
