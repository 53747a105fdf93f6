import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getSenderAddresses, isDraft } from './actionTarget.ts';
import { createHostAction } from './createHostAction.ts';
import type { MailActionTarget, MailTrait, MenuAction } from './menuAction.ts';

/** Opens the editor of a new rule for the mail of one mail's sender. */
export function useCreateRuleFromMailAction({
  target: { ids, items = [], queryParams },
  trait,
}: {
  target: MailActionTarget;
  trait: MailTrait;
}): MenuAction {
  const { t } = useTranslation();
  const { createMailFilterRule } = useApp().settings;
  const [item] = items;
  const from = item && [item.from ?? []].flat()[0];
  const applies =
    createMailFilterRule &&
    ids.length === 1 &&
    !queryParams &&
    !isDraft(trait) &&
    !trait.isSelfSend &&
    item &&
    getSenderAddresses(item).length === 1;
  return createHostAction(
    t('setting.mailSetting.userMessageRule.menu.create'),
    applies && from && (() => createMailFilterRule(from)),
  );
}
