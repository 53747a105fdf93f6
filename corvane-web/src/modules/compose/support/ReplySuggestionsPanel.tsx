/*
 * Shows suggested replies as a card of buttons, with an optional entry for a custom reply below a
 * dividing line. The panel keeps no state of its own: a click hands the choice to the caller's
 * callback. Both kinds of click go through the same recording wrapper, which is set up with
 * logParams.
 */
import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type SuggestionsLogParams, useRecordedSuggestions } from '#web/service/tracking/index.ts';

const Card = styled.section`
  display: flex;
  flex-direction: column;
  padding: 8px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};

  h3 {
    margin: 4px 8px;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 400;
  }

  hr {
    margin: 4px 8px;
    border: 0;
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  }
`;

/**
 * The shared resets come first, so that the row's own padding and alignment win where both set a
 * property.
 */
const Row = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  padding: 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

export function ReplySuggestionsPanel({
  suggestions,
  onSelectSuggestion,
  onCustomReply,
  logParams,
}: {
  /**
   * A text is label, key and callback value at once, so the texts have to be distinct. Two equal
   * ones would give React duplicate keys.
   */
  suggestions: readonly string[];
  onSelectSuggestion: (suggestion: string) => void;
  /**
   * Without this callback, the dividing line is left out along with the button.
   */
  onCustomReply?: () => void;
  logParams: SuggestionsLogParams;
}) {
  const { t } = useTranslation();
  const withRecord = useRecordedSuggestions(logParams);

  return (
    <Card>
      <h3>{t('compose.suggestions.title')}</h3>
      {suggestions.map((text) => (
        <Row key={text} type="button" onClick={withRecord(() => onSelectSuggestion(text))}>
          {text}
        </Row>
      ))}
      {onCustomReply && (
        <>
          <hr />
          <Row type="button" onClick={withRecord(onCustomReply)}>
            {t('compose.suggestions.custom')}
          </Row>
        </>
      )}
    </Card>
  );
}
