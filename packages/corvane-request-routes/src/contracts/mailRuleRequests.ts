import type {
  addressFields,
  NumericBoolean,
  RuleAddressField,
  RuleFlowStage,
} from 'corvane-interface';

/** Both generations of mail rules: mail filter rules and user message rules. */
export interface MailRuleRequests {
  SettingsApplyMailFilterForward(parameters: { filterId: string; email: string }): unknown;
  SettingsExecuteMailFilterRules(parameters: {
    /** JSON arrays. */
    ruleIds: string;
    folderIds: string;
  }): unknown;
  SettingsGetMailFilterRules(parameters: Record<string, never>): { filters?: RpcMailFilterRule[] };
  SettingsMoveMailFilterRule(parameters: {
    filterId: string;
    direction: Lowercase<RuleMoveDirection>;
  }): unknown;
  /** `filterId` is a JSON array. */
  SettingsRemoveMailFilterRule(parameters: { filterId: string }): unknown;
  /** `requestJson` holds an `RpcMailFilterRule`. */
  SettingsSaveMailFilterRule(parameters: { requestJson: string }): { filter: { filterId: string } };
  SettingsUpdateMailFilterRuleStatus(parameters: { filterId: string; enabled: boolean }): unknown;

  SettingsGetUserMessageRules(parameters: Record<string, never>): { rules?: UserMessageRule[] };
  SettingsMoveUserMessageRule(parameters: {
    ruleId: string;
    direction: RuleMoveDirection;
  }): unknown;
  SettingsRemoveUserMessageRules(parameters: { ruleIds: readonly string[] }): unknown;
  SettingsSaveUserMessageRule(parameters: { rule: UserMessageRuleDraft }): {
    rule: UserMessageRule;
  };
  SettingsSendUserMessageRuleForwardVerifyMail(parameters: {
    ruleId: string;
    email: string;
  }): unknown;
  SettingsSwitchUserMessageRule(parameters: { ruleId: string; on: boolean }): unknown;
}

export type RuleMoveDirection = 'UP' | 'DOWN';

export interface RuleDepartment {
  id: string;
  name: string;
}

/** The test of a mail filter rule on the sender, the recipients or the subject. */
export interface RpcMailFilterTest {
  operation: string;
  keyword: string;
  caseSensitive?: NumericBoolean;
  setMainAccount?: NumericBoolean;
  recipients?: { email: string; displayName: string }[];
  departmentList?: RuleDepartment[];
}

export interface RpcMailFilterRule {
  filterId?: string;
  filterName: string;
  enabled: NumericBoolean;
  conditions?: Partial<
    Record<'from' | 'to' | 'subject', { data?: RpcMailFilterTest; operation: string }>
  > & {
    size?: { min?: number; max?: number };
    /** "withattachment" or "withoutattachment". */
    attachment?: string;
  };
  actions: {
    reply?: string;
    forward?: { email: string; name: string; verified: NumericBoolean }[];
    disableOtherRule: NumericBoolean;
    rule: 'drop' | 'general';
    saveToFolder?: string;
    /** "1" marks the mail as read. */
    setFlag?: NumericBoolean;
    tag?: string[];
  };
}

type AddressKeys = (typeof addressFields)[RuleAddressField];

/** One test of a user message rule; `addressFields` names the keys of the address tests. */
export type UserMessageRuleCondition = Partial<
  Record<AddressKeys['equal' | 'nequal' | 'include' | 'exclude'], string[]> &
    Record<AddressKeys['account' | 'includeCase' | 'excludeCase'], boolean>
> & {
  senderDepartmentIds?: string[];
  /** Epoch milliseconds, both inclusive. */
  withinDateRange?: { start?: number; end?: number };
  /** "HH:mm"; a window that ends before it starts spans midnight. */
  withinDailyTimeWindow?: { startTime: string; endTime: string; utcOffsetMinutes?: number };
  subjectContainsWords?: string[];
  isSubjectContainsWordsCaseSensitive?: boolean;
  subjectNotContainsWords?: string[];
  isSubjectNotContainsWordsCaseSensitive?: boolean;
  withinSizeRangeMinimum?: number;
  withinSizeRangeMaximum?: number;
  hasAttachments?: boolean;
};

export interface UserMessageRuleConditionGroup {
  conjunction: 'AND' | 'OR';
  conditions: UserMessageRuleCondition[];
}

/** Outbound rules cannot delete, mark as read or reply. */
export interface UserMessageRuleActions {
  moveToFolder?: string;
  assignTags?: string[];
  permanentDelete?: boolean;
  markAsRead?: boolean;
  markAsFollowUp?: boolean;
  markAsImportance?: boolean;
  /** The service sets `activeStatus`: "PENDING" until the target has confirmed. */
  autoForwardTo?: { forwardTo: string; activeStatus?: 'ACTIVE' | 'PENDING' }[];
  checkForwardPermission?: boolean;
  autoReply?: string;
  stopProcessingRules?: boolean;
}

export interface UserMessageRule {
  id: string;
  displayName: string;
  isEnabled: boolean;
  flowStage: RuleFlowStage;
  /** Unless the conjunction is "ALWAYS", the first group is the one that the editor shows. */
  matchExpression: {
    conjunction: 'ALWAYS' | 'AND' | 'OR';
    groups?: UserMessageRuleConditionGroup[];
  };
  actions: UserMessageRuleActions;
}

/** A rule to save; a new one has no id. */
export type UserMessageRuleDraft = Omit<UserMessageRule, 'id'> & { id?: string };
