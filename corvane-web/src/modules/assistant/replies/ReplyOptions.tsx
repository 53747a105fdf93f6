import type { ReplySuggestionsProps } from '#web/service/contributions/index.ts';
import { useAccountAiPower } from '../feeds/useAccountAiPower.ts';
import { AiPowerReplyActionsUseDropdown } from './AiPowerReplyActions.tsx';

/** What the assistant can reply, beside the reply buttons of an open mail. */
export function ReplyOptions(props: ReplySuggestionsProps) {
  const aiPower = useAccountAiPower();
  return aiPower && <AiPowerReplyActionsUseDropdown {...props} aiPower={aiPower} />;
}
