import { CorVaneTooltip, type CorVaneTooltipProps, focusRingCss } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Badge = styled.span`
  ${focusRingCss}
  display: inline-block;
  flex: none;
  padding: 0 4px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: 4px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: calc(${({ theme }) => theme.fontSizeM} * 0.83);
  line-height: 16px;
  white-space: nowrap;
`;

/** Marks an assistant feature that is on trial. */
export function AiTrialIndicator({
  placement = 'topRight',
}: Pick<CorVaneTooltipProps, 'placement'>) {
  const { t } = useTranslation();
  return (
    <CorVaneTooltip title={t('ai.trial.desc')} placement={placement}>
      {/* The keyboard must reach it to show what it means. */}
      <Badge tabIndex={0}>{t('ai.trial.title')}</Badge>
    </CorVaneTooltip>
  );
}
