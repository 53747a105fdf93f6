import type { MailFilterRule } from 'corvane-core-sdk';
import type { TFunction } from 'i18next';
import type { RuleFromMailProps } from '#web/hooks/index.ts';
import { type ConditionItem, createEmptyConditionItem } from './messageRules/conditionItems.ts';
import { createUserMessageRuleFormValues } from './messageRules/formValues.ts';
import { createMailRuleDisplayNameFromMail } from './ruleName.ts';
import { RuleNameMaxLength } from './ruleValues.ts';

type Mail = RuleFromMailProps['mail'];

/** The sender and the subject. The recipients are left out: one of them is always the user. */
function readTests({ from, subject = '' }: Mail, t: TFunction) {
  const sender = from?.email ? { email: from.email, name: from.displayName ?? '' } : undefined;
  const keyword = subject.trim();
  const name = createMailRuleDisplayNameFromMail(
    { from: sender && { displayName: sender.name || sender.email }, subject: keyword },
    t,
  );
  return { sender, keyword, name: name.slice(0, RuleNameMaxLength) };
}

export function createFilterRuleFromMail(mail: Mail, t: TFunction): Partial<MailFilterRule> {
  const { sender, keyword, name } = readTests(mail, t);
  return {
    name,
    conditions: {
      from: sender && {
        operation: 'equal',
        mailBoxes: [sender],
        keyword: sender.name,
        mainAccountSensitive: false,
      },
      subject: keyword ? { operation: 'include', keyword, caseSensitive: false } : undefined,
    },
  };
}

export function createMessageRuleFromMail(mail: Mail, t: TFunction) {
  const { sender, keyword, name } = readTests(mail, t);
  const conditions: ConditionItem[] = [];
  if (sender) {
    const value = { recipients: [sender], mainAccountSensitive: false };
    conditions.push({ ...createEmptyConditionItem(), fieldType: 'from', operator: 'equal', value });
  }
  if (keyword) {
    const value = { keywords: [keyword], caseSensitive: false };
    conditions.push({
      ...createEmptyConditionItem(),
      fieldType: 'subject',
      operator: 'include',
      value,
    });
  }
  return createUserMessageRuleFormValues({ displayName: name, conditions });
}
