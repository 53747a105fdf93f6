import type {
  MailFilterActions,
  MailFilterConditions,
  MailFilterKeywordCondition,
  MailFilterRule,
} from 'corvane-core-sdk';
import { SystemFlagIds, SystemTagIds } from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isEmailAddress, isSameEmail, type Person, toPeople, uniqueByEmail } from 'corvane-spec';
import { isReversed, type SizeRange } from '../ruleValues.ts';
import {
  type ActionFormValues,
  type AddressConditionValue,
  type ConditionFormValues,
  type MailFilterRuleFormValues,
  type Switchable,
  splitKeywords,
} from './formValues.ts';

type AddressCondition = Switchable<AddressConditionValue>;

const fail = (code: GlobalErrCode, reason: string) => err({ code, reason });

const noAction = () => fail(GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_NO_ACTION, 'no action');

/** A typed keyword can hold the separator, and with it a blank keyword. */
const joinKeywords = (keywords: string[]) => keywords.flatMap(splitKeywords).join(';');

const addressErrors = {
  from: {
    empty: GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FROM_ADDRESS_EMPTY,
    invalid: GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FROM_ADDRESS_INVALID,
  },
  to: {
    empty: GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_TO_ADDRESS_EMPTY,
    invalid: GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_TO_ADDRESS_INVALID,
  },
};

function convertAddresses(
  field: 'from' | 'to',
  operation: 'equal' | 'nequal' | 'include' | 'exclude',
  { mailBoxes, mainAccountSensitive, keywords, caseSensitive }: AddressConditionValue,
): EitherResult<MailFilterConditions['to']> {
  const { empty, invalid } = addressErrors[field];
  if (operation === 'include' || operation === 'exclude') {
    const keyword = joinKeywords(keywords);
    if (!keyword) return fail(empty, `${field} address keyword empty`);
    return ok({ operation, keyword, caseSensitive });
  }
  if (mailBoxes.length === 0) return fail(empty, `${field} address empty`);
  if (!mailBoxes.every(({ email }) => isEmailAddress(email))) {
    return fail(invalid, `not all ${field} address valid`);
  }
  const keyword = mailBoxes.map(({ name }) => name).join(';');
  return ok({ operation, mailBoxes, keyword, mainAccountSensitive });
}

export function fromFormValuesConverter({
  enabled,
  value,
}: AddressCondition): EitherResult<MailFilterConditions['from']> {
  if (!enabled) return ok(undefined);
  const { operation, departmentList } = value;
  if (operation !== 'include_department') return convertAddresses('from', operation, value);
  if (departmentList.length > 0) return ok({ operation, departmentList, keyword: '' });
  return fail(
    GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FROM_DEPARTMENT_EMPTY,
    'from department empty',
  );
}

export function toFormValuesConverter({
  enabled,
  value,
}: AddressCondition): EitherResult<MailFilterConditions['to']> {
  if (!enabled) return ok(undefined);
  if (value.operation !== 'include_department') {
    return convertAddresses('to', value.operation, value);
  }
  return fail(
    GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_TO_DEPARTMENT_UNSUPPORTED,
    'to operation unexpected:include_department',
  );
}

export function subjectFormValuesConverter({
  enabled,
  value: { operation, keywords, caseSensitive },
}: AddressCondition): EitherResult<MailFilterKeywordCondition | undefined> {
  if (!enabled) return ok(undefined);
  const keyword = joinKeywords(keywords);
  if (!keyword) {
    return fail(GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_SUBJECT_EMPTY, 'subject keyword empty');
  }
  if (operation === 'equal' || operation === 'nequal') {
    return fail(
      GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_SUBJECT_EQUALITY_UNSUPPORTED,
      `subject operation unexpected:${operation}`,
    );
  }
  if (operation === 'include_department') {
    return fail(
      GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_SUBJECT_DEPARTMENT_UNSUPPORTED,
      'subject operation unexpected: include_department',
    );
  }
  return ok({ operation, keyword, caseSensitive });
}

export function mailSizeFormValueConvertar({
  enabled,
  value: { min, max },
}: Switchable<SizeRange>): EitherResult<SizeRange | undefined> {
  if (!enabled) return ok(undefined);
  if (min === undefined && max === undefined) {
    return fail(
      GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_MAIL_SIZE_CONDITION_EMPTY,
      'mail size empty',
    );
  }
  if (!isReversed({ min, max })) return ok({ min, max });
  return fail(
    GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_MAIL_SIZE_CONDITION_INVALID,
    'mail size invalid',
  );
}

export function conditionFormValuesToMailFilterRuleConditions(
  form: ConditionFormValues | undefined,
): EitherResult<MailFilterConditions | undefined> {
  if (!form) return ok(undefined);
  const from = fromFormValuesConverter(form.from);
  if (from.isErr()) return from;
  const to = toFormValuesConverter(form.to);
  if (to.isErr()) return to;
  const subject = subjectFormValuesConverter(form.subject);
  if (subject.isErr()) return subject;
  return mailSizeFormValueConvertar(form.size).applyOnOk((size) => ({
    from: from.value,
    to: to.value,
    subject: subject.value,
    size,
    withAttachments: form.withAttachments.enabled ? form.withAttachments.value : undefined,
  }));
}

const createTextConverter =
  (code: GlobalErrCode, reason: string) =>
  ({ enabled, value }: Switchable<string | undefined>): EitherResult<string | undefined> => {
    if (!enabled) return ok(undefined);
    return value?.trim() ? ok(value.trim()) : fail(code, reason);
  };

export const autoReplyFormValueConverter = createTextConverter(
  GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_AUTO_REPLY_CONTENT_EMPTY,
  'auto reply content empty',
);

export const folderToSaveFormValueConverter = createTextConverter(
  GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_FOLDER_TO_SAVE_EMPTY,
  'folder to save empty',
);

export function autoForwardFormValueConverter({
  enabled,
  value,
}: ActionFormValues['autoForward']): EitherResult<Person[]> {
  if (!enabled) return ok([]);
  const targets = uniqueByEmail(value.flatMap(({ recipient }) => recipient ?? []));
  if (targets.length === 0) {
    return fail(
      GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_AUTO_FORWARD_TARGETS_EMPTY,
      'auto forward targets empty',
    );
  }
  if (!targets.every(({ email }) => isEmailAddress(email))) {
    return fail(
      GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_AUTO_FORWARD_TARGETS_INVALID,
      'some auto forward emails invalid',
    );
  }
  return ok(toPeople(targets));
}

export function tagsFormValueConverter(
  { enabled, value }: Switchable<string[]>,
  markAsImportant: boolean,
  markAsFollowUp: boolean,
): EitherResult<string[]> {
  if (enabled && value.length === 0) {
    return fail(
      GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_NORMAL_TAGS_EMPTY,
      'selfCreated tags to set empty',
    );
  }
  return ok([
    ...(enabled ? value : []),
    ...(markAsImportant ? [SystemTagIds.important] : []),
    ...(markAsFollowUp ? [SystemFlagIds.followUp] : []),
  ]);
}

export function actionFormValuesToMailFilterRuleActions(
  form: ActionFormValues,
): EitherResult<MailFilterActions> {
  const { deletePermanently, disableOtherRule } = form;
  const isKept = !deletePermanently;
  const ifKept = <Value>(part: Switchable<Value>) => ({ ...part, enabled: isKept && part.enabled });
  const folder = folderToSaveFormValueConverter(ifKept(form.folderToSave));
  if (folder.isErr()) return folder;
  const tags = tagsFormValueConverter(
    ifKept(form.tagsToSet),
    isKept && form.markAsImportant,
    isKept && form.markAsFollowUp,
  );
  if (tags.isErr()) return tags;
  const reply = autoReplyFormValueConverter(form.autoReply);
  if (reply.isErr()) return reply;
  const targets = autoForwardFormValueConverter(form.autoForward);
  if (targets.isErr()) return targets;

  const actions = {
    disableOtherRule,
    autoReplyContent: reply.value,
    targetFolderToSave: folder.value,
    setTags: tags.value,
    markAsRead: isKept && form.markAsRead,
    autoForwardTargets: targets.value,
    deletePermanently,
  };
  const hasAction = Object.values(actions).flat().some(Boolean);
  return hasAction ? ok(actions) : noAction();
}

export function formValuesToValidMailFilterRule(
  form: MailFilterRuleFormValues,
): EitherResult<MailFilterRule> {
  const name = form.name?.trim();
  if (!name) return fail(GlobalErrCode.SETTINGS_MAIL_FILTER_RULE_NAME_EMPTY, 'name empty');
  if (!form.actions) return noAction();
  const conditions = conditionFormValuesToMailFilterRuleConditions(form.conditions);
  if (conditions.isErr()) return conditions;
  return actionFormValuesToMailFilterRuleActions(form.actions).applyOnOk((actions) => ({
    name,
    enabled: form.enabled ?? false,
    conditions: conditions.value,
    actions,
  }));
}

/** A target saved without `verified` would lose its confirmation at the service. */
export function keepVerifiedTargets(
  rule: MailFilterRule,
  loadedItems: ActionFormValues['autoForward']['value'],
): MailFilterRule {
  const confirmed = loadedItems.flatMap((item) => (item.verified && item.recipient) || []);
  const autoForwardTargets = rule.actions.autoForwardTargets?.map((target) => ({
    ...target,
    verified: confirmed.some(({ email }) => isSameEmail(email, target.email)),
  }));
  return { ...rule, actions: { ...rule.actions, autoForwardTargets } };
}
