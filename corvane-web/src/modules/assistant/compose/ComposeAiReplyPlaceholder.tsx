import type { CSSProperties } from 'react';
import { Trans } from 'react-i18next';
import { styled } from 'styled-components';
import { useFeatureSet, useUserSetting } from '#web/hooks/index.ts';
import type { AiPower } from '#web/service/assistant/index.ts';
import {
  AiPowerReplyActions,
  type AiPowerReplyActionsProps,
  AiPowerReplyActionsUseDropdown,
} from '../replies/AiPowerReplyActions.tsx';
import type { ShowAiPanelOptions } from './useAiWritingTools.tsx';

const Line = styled.span`
  display: inline-flex;
  align-items: center;
`;

const inPlaceholder: CSSProperties = {
  display: 'inline-flex',
  gap: 12,
  verticalAlign: 'bottom',
  pointerEvents: 'auto',
};

export interface ReplyPlaceholderProps {
  mailData: AiPowerReplyActionsProps['mailData'];
  showAiPanel: (
    options: Pick<
      ShowAiPanelOptions,
      'needUserPrompt' | 'aiFeedGenerator' | 'placeholder' | 'disableEditPrompt'
    >,
  ) => void;
  aiPower: AiPower;
}

/** In an empty reply: what the assistant can write to the sender. */
export function ComposeAiReplyPlaceholder({
  mailData,
  showAiPanel,
  aiPower,
}: ReplyPlaceholderProps) {
  const name = useUserSetting('displayName') ?? '';
  const { aiReplyOptionsUseDropdownAndPlaceUnderMailBody: isDropdown } = useFeatureSet();
  const actions: AiPowerReplyActionsProps = {
    mailData,
    aiPower,
    currentUser: { name },
    isInPlaceholder: true,
    containerStyle: inPlaceholder,
    onAiReplySelect: ({ aiFeedGenerator, needUserPrompt = false, placeholder }) =>
      showAiPanel({
        aiFeedGenerator,
        needUserPrompt: needUserPrompt && { initialPrompt: '' },
        placeholder: () => placeholder,
        disableEditPrompt: !needUserPrompt,
      }),
  };
  if (!isDropdown) return <AiPowerReplyActions {...actions} />;
  return (
    <Line>
      <Trans
        i18nKey="ai.reply.placeholder.v2"
        components={{
          options: (
            <AiPowerReplyActionsUseDropdown
              {...actions}
              containerStyle={{ ...inPlaceholder, display: 'inline-block', marginLeft: 4 }}
            />
          ),
        }}
      />
    </Line>
  );
}
