import {
  CorVaneTooltip,
  focusRingCss,
  LeftBack20Icon,
  RightEnter20Icon,
  resetNativeButtonCss,
} from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Row = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-variant-numeric: tabular-nums;
`;

const Step = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  align-items: center;
  justify-content: center;
  width: 24px;
  height: 24px;
  border-radius: ${({ theme }) => theme.radiusTertiary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-disabled='true'] {
    color: ${({ theme }) => theme.colorTextDisabled};
    background: none;
    cursor: default;
  }
`;

const Position = styled.span`
  display: flex;
  gap: 2px;
  padding: 0 2px;
`;

/** Leads to the panel's earlier and later answers. */
export function AiPanelPagination({
  current,
  total,
  prev,
  next,
}: {
  current: number;
  total: number;
  prev?: () => void;
  next?: () => void;
}) {
  const { t } = useTranslation();
  const noMore = t('ai.panel.result.history.no.more');
  return (
    <Row>
      <CorVaneTooltip
        title={prev ? t('ai.panel.result.history.previouse') : noMore}
        placement="bottom"
      >
        <Step aria-label="left-arrow" aria-disabled={!prev} onClick={() => prev?.()}>
          <LeftBack20Icon size={16} />
        </Step>
      </CorVaneTooltip>
      <CorVaneTooltip title={t('ai.panel.result.history')} placement="bottom">
        <Position data-testid="ai-pagination-index">
          <span>{current}</span>
          <span>/</span>
          <span>{total}</span>
        </Position>
      </CorVaneTooltip>
      <CorVaneTooltip title={next ? t('ai.panel.result.history.next') : noMore} placement="bottom">
        <Step aria-label="right-arrow" aria-disabled={!next} onClick={() => next?.()}>
          <RightEnter20Icon size={16} />
        </Step>
      </CorVaneTooltip>
    </Row>
  );
}
