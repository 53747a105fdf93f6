import { TextStyleButton } from 'corvane-component';
import { styled } from 'styled-components';
import { useRetryWhenOnline } from '#web/hooks/host/useRetryWhenOnline.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Line = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  min-height: 32px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  > button {
    color: ${({ theme }) => theme.colorTextLink};
  }
`;

/** One line that reports a failed load, where `ErrorResult` has no room. */
export function RetryNotice({ onRetry, inset = 0 }: { onRetry: () => void; inset?: number }) {
  const { t } = useTranslation();
  useRetryWhenOnline(onRetry);
  return (
    <Line role="alert" style={{ paddingInline: inset }}>
      {t('misctext.loadFailed')}
      <TextStyleButton onClick={() => onRetry()}>{t('misctext.retry')}</TextStyleButton>
    </Line>
  );
}
