import { Suspense, useState } from 'react';
import { type RuleSourceMail, useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventShield } from '../shared/EventShield.tsx';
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
  const NewRuleFromMail = useApp().settings.ruleViews?.NewRuleFromMail;
  const [mail, setMail] = useState<RuleSourceMail>();
  const [item] = items;
  const from = item && [item.from ?? []].flat()[0];
  const applies =
    NewRuleFromMail &&
    ids.length === 1 &&
    !queryParams &&
    !isDraft(trait) &&
    !trait.isSelfSend &&
    item &&
    getSenderAddresses(item).length === 1;
  return {
    ...createHostAction(
      t('setting.mailSetting.userMessageRule.menu.create'),
      applies && from && (() => setMail({ from })),
    ),
    // It stays mounted, because the saved rule can still be run on existing mail.
    contextHolder: NewRuleFromMail && mail && (
      <EventShield>
        <Suspense>
          <NewRuleFromMail mail={mail} />
        </Suspense>
      </EventShield>
    ),
  };
}
