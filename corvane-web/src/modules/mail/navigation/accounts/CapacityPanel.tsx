/*
 * Shows used and total storage as a bar and two texts, all computed by getQuotaDisplay from the
 * reactive disk quota. It takes no account as a prop: the SDK comes from the surrounding context,
 * so it must be rendered inside the account it describes.
 */
import { useReactiveValue } from 'corvane-component';
import { styled } from 'styled-components';
import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getQuotaDisplay } from '#web/utils/index.ts';

/**
 * The fill is at least 4px wide: 1% of a 200px bar would be 2px and is drawn as 4px. The hidden
 * overflow cuts the fill to the rounded ends.
 */
const Bar = styled.div`
  height: 4px;
  margin: 8px 0;
  overflow: hidden;
  border-radius: 2px;
  background: ${({ theme }) => theme.colorOverlayPress};

  > div {
    min-width: 4px;
    height: 100%;
    background: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

const Figures = styled.div`
  display: flex;
  justify-content: space-between;
  gap: 16px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

/** How full the current account's mailbox is. */
export function CapacityPanel() {
  const { t } = useTranslation();
  // A total of 0 is treated like an unknown one below, and the texts stay invisible.
  const quota = useReactiveValue(useCoreSDK().globalConfigSDK.getDiskQuotaRM()).value;
  const display = getQuotaDisplay(quota, useFeatureSet().enableUnlimitedStorage, t);
  return (
    <div style={{ minWidth: 200, padding: 12 }}>
      <strong>{t('mail.nav.account.capacity')}</strong>
      <Bar aria-hidden>
        <div style={{ width: `${display.progressPercent}%` }} />
      </Bar>
      {/* Before the quota is known, the texts only keep their room. */}
      <Figures style={{ visibility: quota.totalStorage ? 'visible' : 'hidden' }}>
        <span>{display.usedQuotaText}</span>
        <span>{display.totalQuotaText}</span>
      </Figures>
    </div>
  );
}
