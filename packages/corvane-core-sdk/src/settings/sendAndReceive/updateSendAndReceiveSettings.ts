import type { SendReceiptMode } from 'corvane-interface';
import type { UserSetting } from '../../globalConfig/records.ts';
import { updateUserSettingAsync } from '../../globalConfig/userSettingOperations.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

export interface SendAndReceiveSettings {
  subjectPrefixEnglish?: boolean;
  receiverNeedToSendReceiptAfterRead?: boolean;
  sendReceiptMode?: SendReceiptMode;
  replyReceivedAddress?: string;
  saveEmailsSentByWebToSendFolder?: boolean;
  saveEmailSentByClientToSendFolder?: boolean;
}

/** Fields that are left out keep their values. */
export function updateSendAndReceiveSettings(deps: SettingsDeps, settings: SendAndReceiveSettings) {
  const changes: Partial<UserSetting> = {
    subjectPrefixEnglish: settings.subjectPrefixEnglish,
    receiptAfterRead: settings.receiverNeedToSendReceiptAfterRead,
    sendReceiptMode: settings.sendReceiptMode,
    replyAddress: settings.replyReceivedAddress,
    saveToSendFolder: settings.saveEmailsSentByWebToSendFolder,
    smtpSaveToSendFolder: settings.saveEmailSentByClientToSendFolder,
  };
  const given = Object.entries(changes).filter(([, value]) => value !== undefined);
  return updateUserSettingAsync(deps, Object.fromEntries(given));
}
