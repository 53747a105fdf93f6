/*
 * Converts mail filter rules between the service's wire format and the model used by the SDK. The
 * wire format writes flags as '0' or '1' and wraps each condition in an object with its data; the
 * model has booleans and a union told apart by operation. Reading goes from sender to recipient to
 * keyword conditions, each falling back to the next simpler form. The writing direction also
 * serves to compare rules, so a change there affects how a saved rule is recognised.
 */
import { toNumericBoolean } from 'corvane-interface';
import type { RpcMailFilterRule, RpcMailFilterTest } from 'corvane-request-routes';
import { participantToPerson, personToParticipant } from 'corvane-spec';
import type {
  MailFilterConditions,
  MailFilterKeywordCondition,
  MailFilterRule,
} from './MailFilterRule.ts';

type SenderCondition = NonNullable<MailFilterConditions['from']>;

/**
 * Any operation other than 'exclude' reads as 'include', so an unexpected value still gives a
 * valid condition.
 */
function readKeywords({
  operation,
  keyword,
  caseSensitive,
}: RpcMailFilterTest): MailFilterKeywordCondition {
  return {
    operation: operation === 'exclude' ? 'exclude' : 'include',
    keyword,
    caseSensitive: caseSensitive === '1',
  };
}

/**
 * Only exact comparisons carry mailboxes and the alias setting; the rest is read as keywords.
 */
function readRecipient(data: RpcMailFilterTest): NonNullable<MailFilterConditions['to']> {
  const { operation, keyword, setMainAccount, recipients } = data;
  if (operation !== 'equal' && operation !== 'nequal') return readKeywords(data);
  return {
    operation,
    keyword,
    mainAccountSensitive: setMainAccount === '1',
    mailBoxes: recipients?.map(participantToPerson),
  };
}

/**
 * Senders allow one more kind than recipients. Whatever is not one of the four shared operations
 * counts as a department condition, with an empty list if none is given.
 */
function readSender(data: RpcMailFilterTest): SenderCondition {
  if (['equal', 'nequal', 'include', 'exclude'].includes(data.operation))
    return readRecipient(data);
  return {
    operation: 'include_department',
    keyword: data.keyword,
    departmentList: data.departmentList ?? [],
  };
}

export function convertRpcMailFilterRuleToMailFilterRule(rule: RpcMailFilterRule): MailFilterRule {
  const { conditions, actions } = rule;
  // Decides which actions the model gets: for 'drop', the target folder and the read mark are left
  // out even if the service sent them.
  const deletePermanently = actions.rule === 'drop';
  // A condition that is absent stays undefined instead of getting a default, because each one
  // present narrows the rule. For attachments, undefined means no condition, while false demands a
  // mail without any.
  return {
    id: rule.filterId,
    name: rule.filterName,
    enabled: rule.enabled === '1',
    conditions: conditions && {
      from: conditions.from?.data && readSender(conditions.from.data),
      to: conditions.to?.data && readRecipient(conditions.to.data),
      subject: conditions.subject?.data && readKeywords(conditions.subject.data),
      size: conditions.size,
      withAttachments:
        conditions.attachment === undefined
          ? undefined
          : conditions.attachment === 'withattachment',
    },
    actions: {
      disableOtherRule: actions.disableOtherRule === '1',
      autoReplyContent: actions.reply,
      setTags: actions.tag ?? [],
      autoForwardTargets: (actions.forward ?? []).map(({ email, name, verified }) => ({
        email,
        name,
        verified: verified === '1',
      })),
      deletePermanently,
      ...(!deletePermanently && {
        targetFolderToSave: actions.saveToFolder,
        markAsRead: actions.setFlag === '1',
      }),
    },
  };
}

/**
 * Switches on condition.operation, not on the destructured copy, so that the type narrows and the
 * fields of each kind become accessible.
 */
function writeTest(condition: SenderCondition): RpcMailFilterTest {
  const { operation, keyword } = condition;
  switch (condition.operation) {
    case 'equal':
    case 'nequal':
      return {
        operation,
        keyword,
        setMainAccount: toNumericBoolean(condition.mainAccountSensitive),
        recipients: condition.mailBoxes?.map(personToParticipant),
      };
    case 'include':
    case 'exclude':
      return { operation, keyword, caseSensitive: toNumericBoolean(condition.caseSensitive) };
    // Only the department condition is left here.
    default:
      return { operation: 'include_department', keyword, departmentList: condition.departmentList };
  }
}

/**
 * The operation is written twice, inside the data and beside it. An absent condition stays
 * undefined and vanishes when the rule is turned into JSON.
 */
const writeCondition = (condition: SenderCondition | undefined) =>
  condition && { data: writeTest(condition), operation: condition.operation };

export function convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams(
  rule: MailFilterRule,
): RpcMailFilterRule {
  // The default lets a rule without conditions pass through; its conditions then all come out
  // undefined.
  const { actions, conditions: { from, to, subject, size, withAttachments } = {} } = rule;
  // Permanent deletion writes only 'drop', without folder, read mark or tags; otherwise the rule
  // is 'general' and carries all three. The reply, the forward targets and the flag that stops
  // other rules are written in both cases.
  return {
    filterId: rule.id,
    filterName: rule.name,
    enabled: toNumericBoolean(rule.enabled),
    conditions: {
      from: writeCondition(from),
      to: writeCondition(to),
      subject: writeCondition(subject),
      size: size && { min: size.min, max: size.max },
      ...(withAttachments !== undefined && {
        attachment: withAttachments ? 'withattachment' : 'withoutattachment',
      }),
    },
    actions: {
      reply: actions.autoReplyContent,
      forward: (actions.autoForwardTargets ?? []).map(({ email, name, verified }) => ({
        email,
        name,
        verified: toNumericBoolean(verified),
      })),
      disableOtherRule: toNumericBoolean(actions.disableOtherRule),
      ...(actions.deletePermanently
        ? { rule: 'drop' }
        : {
            rule: 'general',
            saveToFolder: actions.targetFolderToSave,
            setFlag: toNumericBoolean(actions.markAsRead),
            tag: actions.setTags,
          }),
    },
  };
}
