import type { NumericBoolean } from 'corvane-interface';
import type { RuleMoveDirection, SmimeConfig, UserMessageRule } from 'corvane-request-routes';
import type { SavedMailFilterRule } from '../settings/mailFilterRules/MailFilterRule.ts';
import type { EmptyPayload } from './payloads.ts';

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
  SecurityQuestionsClear: EmptyPayload;
  PopAccountsUpdate: EmptyPayload;
  SecurityMobileBind: EmptyPayload;
  SecurityMobileUnbind: EmptyPayload;
  OtpRemove: { id: string };
  DeviceTrustStatusUpdate: { deviceId: string };
  DeviceCustomNameSet: { deviceId: string };
  MailFilterRuleAddOrUpdate: { rule: SavedMailFilterRule };
  MailFilterRuleMove: { filterId: string; direction: RuleMoveDirection };
  UserMessageRuleAddOrUpdate: { rule: UserMessageRule };
  UserMessageRuleMove: { ruleId: string; direction: RuleMoveDirection };
  UserMessageRulesRemove: { ruleIds: readonly string[] };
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
  SMIMEConfigUpdate: { email: string; config: SmimeConfig };
  McpTokenCreate: EmptyPayload;
  McpTokenDelete: EmptyPayload;
  RecentTemplateListUpdated: EmptyPayload;
  /** A template was published, deleted or given another scope. */
  TemplatesUpdated: EmptyPayload;
}
