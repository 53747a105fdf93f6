import { Suspense, useState } from 'react';
import { type RuleFromMailProps, useApp, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventShield } from '../shared/EventShield.tsx';
import { isDraft } from './actionTarget.ts';
import type { MailCommandInput, MenuAction } from './menuAction.ts';

export function useCreateRuleFromMailAction({ mailId, trait }: MailCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { ruleViews } = useApp().settings;
  const showError = useShowError();
  const [opened, setOpened] = useState<RuleFromMailProps & { key: string }>();

  async function open(mailId: string) {
    const loaded = await mailSDK.getMailDetailAsync({ mailId });
    if (loaded.isErr()) showError(loaded.value, 'misctext.sendRequestFailed');
    else setOpened({ mail: loaded.value, key: crypto.randomUUID() });
    return { isSuccess: loaded.isOk() };
  }

  return {
    title: t('setting.mailSetting.userMessageRule.menu.create'),
    action: ruleViews && mailId && !isDraft(trait) ? () => open(mailId) : undefined,
    contextHolder: ruleViews && opened && (
      <EventShield>
        <Suspense>
          <ruleViews.RuleFromMail key={opened.key} mail={opened.mail} />
        </Suspense>
      </EventShield>
    ),
  };
}
