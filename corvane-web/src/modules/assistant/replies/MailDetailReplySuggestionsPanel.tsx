import { AIReplySuggestionLOutlinedIcon, AiIconSvgGradientWrapper } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type SuggestionsLogParams, useRecordedSuggestions } from '#web/service/tracking/index.ts';
import { SuggestionButton } from './SuggestionButton.ts';

const Line = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 13px;

  > :first-child {
    display: inline-flex;
    align-items: center;
    gap: 6px;
    margin-inline-end: 4px;
  }
`;

export interface SuggestionsProps {
  suggestions: readonly string[];
  onSelectSuggestion: (suggestion: string) => void;
  /** Offers a reply that the user describes. */
  onCustomReply?: () => void;
  logParams: SuggestionsLogParams;
}

/** The suggestions in one line under a mail. */
export function MailDetailReplySuggestionsPanel({
  suggestions,
  onSelectSuggestion,
  onCustomReply,
  logParams,
}: SuggestionsProps) {
  const { t } = useTranslation();
  const withRecord = useRecordedSuggestions(logParams);

  return (
    <Line role="group" aria-label={t('ai.panel.smart.reply')}>
      <span>
        <AiIconSvgGradientWrapper>
          <AIReplySuggestionLOutlinedIcon size={16} />
        </AiIconSvgGradientWrapper>
        {t('ai.panel.smart.reply')}
      </span>
      {suggestions.map((text) => (
        <SuggestionButton key={text} onClick={withRecord(() => onSelectSuggestion(text))}>
          {text}
        </SuggestionButton>
      ))}
      {onCustomReply && (
        <SuggestionButton onClick={withRecord(onCustomReply)}>
          {t('ai.reply.custom')}
        </SuggestionButton>
      )}
    </Line>
  );
}
