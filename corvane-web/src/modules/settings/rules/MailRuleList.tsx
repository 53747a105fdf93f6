import { useFeatureSet } from '#web/hooks/index.ts';
import { type AccountPageProps, createAccountPage } from '../frame/index.ts';
import { MailFilterRuleListContent } from './filterRules/MailFilterRuleListContent.tsx';
import { UserMessageRuleListContent } from './messageRules/UserMessageRuleListContent.tsx';

/** Each account has its own generation of rules. */
function MailRuleListContent(page: AccountPageProps) {
  const { enableMailRuleV2 } = useFeatureSet();
  const Content = enableMailRuleV2 ? UserMessageRuleListContent : MailFilterRuleListContent;
  return <Content {...page} />;
}

export const MailRuleList = createAccountPage(
  'setting.mailSetting.mailFilterRule',
  MailRuleListContent,
);
