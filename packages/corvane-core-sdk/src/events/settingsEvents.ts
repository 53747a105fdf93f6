import type { NumericBoolean } from 'corvane-interface';
import type { EmptyPayload, ServiceRecord } from './payloads.ts';

export interface SettingsEvents {
  BlackListAdd: { addresses: readonly string[] };
  WhiteListAdd: { addresses: readonly string[] };
  BlackListDelete: { addresses: readonly string[] };
  WhiteListDelete: { addresses: readonly string[] };
  BlackListClear: EmptyPayload;
  WhiteListClear: EmptyPayload;
  ClientPasswordAdd: EmptyPayload;
  ClientPasswordUpdate: EmptyPayload;
  ClientPasswordRemove: { id: string };
  ClientPasswordEnabledStatusUpdate: { status: NumericBoolean };
  SecurityQuestionsUpdate: { question1: string; question2: string };
  SecurityMobileBind: EmptyPayload;
  SecurityMobileUnbind: EmptyPayload;
  OtpRemove: { id: string };
  DeviceTrustStatusUpdate: { deviceId: string };
  DeviceCustomNameSet: { deviceId: string };
  MailFilterRuleAddOrUpdate: { rule: ServiceRecord & { id: string } };
  MailFilterRuleStatusUpdate: { filterId: string; enabled: boolean };
  MailFilterRulesRemove: { ids: readonly string[] };
  UserMessageRuleStatusUpdate: { ruleId: string; isEnabled: boolean };
  PersonalSignatureItemUpdate: {
    prevId?: string;
    signatureId: string;
    subject: string;
    isNewDefault: boolean;
    isResponseDefault: boolean;
  };
  PersonalSignatureItemsRemove: { removeSignatureIds: readonly string[] };
  SMIMEIdentityAdd: { email: string };
  SMIMEIdentityDelete: { email: string; identityId: string };
  SMIMEConfigUpdate: { email: string; config: ServiceRecord };
  McpTokenCreate: EmptyPayload;
  McpTokenDelete: EmptyPayload;
  RecentTemplateListUpdated: EmptyPayload;
}
