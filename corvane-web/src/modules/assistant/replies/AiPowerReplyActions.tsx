import {
  AIReplyLOutlinedIcon,
  AiIconSvgGradientWrapper,
  DownArrowOutlinedIcon,
  Dropdown,
} from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { AiPower, FeedGenerator } from '#web/service/assistant/index.ts';
import type { AiReplySelection } from '#web/service/contributions/index.ts';
import { readMailText } from '../compose/references.ts';
import { SuggestionButton } from './SuggestionButton.ts';

const Line = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 8px;
`;

const PlaceholderButton = styled(SuggestionButton).attrs({ tabIndex: -1 })`
  gap: 4px;
  height: 20px;
  padding: 0;
  border: 0;
  color: ${({ theme }) => theme.colorTextLink};

  &:hover,
  &[aria-expanded='true'] {
    background: none;
    color: ${({ theme }) => theme.colorTextLink};
    text-decoration: underline;
  }
`;

export interface AiPowerReplyActionsProps {
  mailData: Pick<MailDetail, 'subject' | 'body' | 'html'> & {
    from: { name?: string; displayName?: string };
  };
  currentUser?: { name?: string };
  aiPower: AiPower;
  onAiReplySelect: (selection: AiReplySelection) => void;
  containerStyle?: CSSProperties;
  /** In the line of an editor's placeholder, which the keyboard can't reach. */
  isInPlaceholder?: boolean;
}

function useSelections(props: AiPowerReplyActionsProps) {
  const { mailData, currentUser, aiPower, onAiReplySelect } = props;
  const { subject, from } = mailData;
  return aiPower.replyOptions.map(({ generate, needUserPrompt, placeholder, ...option }) => {
    const aiFeedGenerator: FeedGenerator = ({ prompt }) =>
      generate({
        mail: {
          subject,
          body: readMailText(mailData),
          from: { name: from.displayName || from.name },
          currentUser,
        },
        prompt,
      });
    return {
      ...option,
      select: () => onAiReplySelect({ aiFeedGenerator, needUserPrompt, placeholder }),
    };
  });
}

/** What the assistant can reply to a mail, one button each. */
export function AiPowerReplyActions(props: AiPowerReplyActionsProps) {
  const selections = useSelections(props);
  const { containerStyle, isInPlaceholder } = props;
  const Button = isInPlaceholder ? PlaceholderButton : SuggestionButton;
  return (
    <Line style={containerStyle}>
      {isInPlaceholder && (
        <AiIconSvgGradientWrapper>
          <AIReplyLOutlinedIcon size={16} />
        </AiIconSvgGradientWrapper>
      )}
      {selections.map(({ key, title, tip, select }) => (
        <Button key={key} title={tip} onClick={select}>
          {title}
        </Button>
      ))}
    </Line>
  );
}

/** The same in a menu. */
export function AiPowerReplyActionsUseDropdown(props: AiPowerReplyActionsProps) {
  const { t } = useTranslation();
  const selections = useSelections(props);
  const Button = props.isInPlaceholder ? PlaceholderButton : SuggestionButton;
  return (
    <span style={props.containerStyle}>
      <Dropdown
        trigger={['click']}
        menu={{
          items: selections.map(({ key, title, tip, select }) => ({
            key,
            label: title,
            title: tip,
            onClick: select,
          })),
        }}
      >
        <Button>
          <AiIconSvgGradientWrapper>
            <AIReplyLOutlinedIcon size={16} />
          </AiIconSvgGradientWrapper>
          {t('ai.panel.smart.reply')}
          <DownArrowOutlinedIcon size={16} />
        </Button>
      </Dropdown>
    </span>
  );
}
