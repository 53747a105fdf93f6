/*
 * Stores mail rules of two generations and presents them as one list. Older filter rules stay
 * stored in their own form and are converted by toMessageRule on every read, so readRules never
 * writes. Older rules come first in the list, ahead of all newer ones.
 */
import { addressFields } from 'corvane-interface';
import type {
  RpcMailFilterRule,
  RpcMailFilterTest,
  UserMessageRule,
  UserMessageRuleCondition,
} from 'corvane-request-routes';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { defineRecord } from './defineRecord.ts';

export type StoredFilterRule = RpcMailFilterRule & { filterId: string };

export const filterRules = defineRecord<StoredFilterRule[]>('filterRules', []);
export const messageRules = defineRecord<UserMessageRule[]>('messageRules', []);

/** The rules of both generations in processing order, all in the newer form. */
export function readRules(mailbox: Mailbox): UserMessageRule[] {
  return [...filterRules.read(mailbox).map(toMessageRule), ...messageRules.read(mailbox)];
}

/**
 * An older rule has one test per field and all must hold, so they merge into a single condition
 * inside a single AND group. Flags arrive as strings: '1' means on, and anything else, a missing
 * flag included, means off.
 */
export function toMessageRule({
  conditions = {},
  actions,
  ...rule
}: StoredFilterRule): UserMessageRule {
  const { from, to, subject, size, attachment } = conditions;
  const condition: UserMessageRuleCondition = {
    ...(from?.data && toAddressCondition('from', from.data)),
    ...(to?.data && toAddressCondition('toOrCc', to.data)),
    ...(subject?.data && toSubjectCondition(subject.data)),
    withinSizeRangeMinimum: size?.min,
    withinSizeRangeMaximum: size?.max,
    hasAttachments: attachment === undefined ? undefined : attachment === 'withattachment',
  };
  return {
    id: rule.filterId,
    displayName: rule.filterName,
    isEnabled: rule.enabled === '1',
    flowStage: 'INBOUND',
    matchExpression: {
      conjunction: 'AND',
      groups: [{ conjunction: 'AND', conditions: [condition] }],
    },
    actions: {
      permanentDelete: actions.rule === 'drop',
      moveToFolder: actions.saveToFolder,
      assignTags: actions.tag,
      markAsRead: actions.setFlag === '1',
      autoReply: actions.reply,
      autoForwardTo: actions.forward?.map(({ email }) => ({ forwardTo: email })),
      stopProcessingRules: actions.disableOtherRule === '1',
    },
  };
}

/**
 * Empty parts are dropped but spaces stay: 'a;;b c;' gives 'a' and 'b c'.
 */
const splitKeywords = ({ keyword }: RpcMailFilterTest) => keyword.split(';').filter(Boolean);

/**
 * Every operation other than 'include' is read as its negation.
 */
function toSubjectCondition(test: RpcMailFilterTest): UserMessageRuleCondition {
  const [words, isCaseSensitive] = [splitKeywords(test), test.caseSensitive === '1'];
  return test.operation === 'include'
    ? { subjectContainsWords: words, isSubjectContainsWordsCaseSensitive: isCaseSensitive }
    : { subjectNotContainsWords: words, isSubjectNotContainsWordsCaseSensitive: isCaseSensitive };
}

function toAddressCondition(
  field: 'from' | 'toOrCc',
  test: RpcMailFilterTest,
): UserMessageRuleCondition {
  // The names of the condition's keys depend on both field and operation, so they are looked up:
  // 'include' on 'from' fills keys.include with the words and keys.includeCase with the case flag.
  const keys = addressFields[field];
  switch (test.operation) {
    case 'equal':
    case 'nequal':
      return {
        [keys[test.operation]]: (test.recipients ?? []).map(({ email }) => email),
        [keys.account]: test.setMainAccount === '1',
      };
    case 'include':
    case 'exclude':
      return {
        [keys[test.operation]]: splitKeywords(test),
        [keys[`${test.operation}Case`]]: test.caseSensitive === '1',
      };
    default:
      return { senderDepartmentIds: (test.departmentList ?? []).map(({ id }) => id) };
  }
}
