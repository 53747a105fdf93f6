import type { RuleDepartment } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';

export interface MailFilterEqualityCondition {
  operation: 'equal' | 'nequal';
  mailBoxes?: Person[];
  /** The mailbox names, joined by ";". */
  keyword: string;
  /** Also matches the aliases of these mailboxes. */
  mainAccountSensitive: boolean;
}

export interface MailFilterKeywordCondition {
  operation: 'include' | 'exclude';
  /** Several keywords are joined by ";". */
  keyword: string;
  caseSensitive: boolean;
}

export interface MailFilterDepartmentCondition {
  operation: 'include_department';
  departmentList: RuleDepartment[];
  keyword: string;
}

/** A mail must meet every condition that is present. */
export interface MailFilterConditions {
  from?: MailFilterEqualityCondition | MailFilterKeywordCondition | MailFilterDepartmentCondition;
  to?: MailFilterEqualityCondition | MailFilterKeywordCondition;
  subject?: MailFilterKeywordCondition;
  /** In bytes. */
  size?: { min?: number; max?: number };
  withAttachments?: boolean;
}

export interface MailFilterActions {
  disableOtherRule?: boolean;
  autoReplyContent?: string;
  setTags: string[];
  autoForwardTargets?: { email: string; name: string; verified?: boolean }[];
  /** Excludes `targetFolderToSave` and `markAsRead`. */
  deletePermanently?: boolean;
  targetFolderToSave?: string;
  markAsRead?: boolean;
}

/** A first-generation rule for incoming mail. */
export interface MailFilterRule {
  id?: string;
  name: string;
  enabled: boolean;
  conditions?: MailFilterConditions;
  actions: MailFilterActions;
}

export type SavedMailFilterRule = MailFilterRule & { id: string };
