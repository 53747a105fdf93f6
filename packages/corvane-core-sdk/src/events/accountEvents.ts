import type { DiskQuota, UserSetting } from '../globalConfig/records.ts';
import type { EmptyPayload, ServiceRecord } from './payloads.ts';

export interface AccountEvents {
  UserSettingUpdate: Partial<UserSetting>;
  AppLanguageChanged: ServiceRecord;
  MailboxQuotaUpdate: DiskQuota;
  AccessTokenUpdate: ServiceRecord;
  QuarantineMailListUpdate: ServiceRecord;
  QuarantineAuthorizedListUpdate: ServiceRecord;
  BusinessSignatureChanged: ServiceRecord;
  BusinessSignatureInfoUpdate: ServiceRecord;
  WechatOfficialAccountBindStateChange: EmptyPayload;
  MigrationTaskListUpdate: ServiceRecord;
  MigrationTaskUpdate: {
    id: string;
    sourceAccount?: string;
    sourceUserName?: string;
    statusCode: 'INPROGRESS';
  };
}
