import type { DiskQuota } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import type { TFunction } from 'i18next';

const UnlimitedQuotaThreshold = 5 * 1024 ** 4;

export function getQuotaDisplay(
  { usedStorage, totalStorage }: DiskQuota,
  enableUnlimitedStorage: boolean | undefined,
  t: TFunction,
) {
  const isUnlimited = enableUnlimitedStorage && totalStorage >= UnlimitedQuotaThreshold;
  const isFetched = usedStorage !== 0 || totalStorage !== 0;
  const format = (bytes: number, decimals: number) =>
    isFetched ? convertFileSizeToDisplayString(bytes, decimals) : '';

  function getProgressPercent() {
    if (!isFetched) return 0;
    if (isUnlimited) return 1;
    return totalStorage === 0 ? 100 : (usedStorage / totalStorage) * 100;
  }

  return {
    progressPercent: getProgressPercent(),
    usedQuotaText: t('accounttips.quota.used', { size: format(usedStorage, 1) }),
    totalQuotaText: isUnlimited
      ? t('accounttips.quota.unlimited')
      : t('accounttips.quota.totalsize', { size: format(totalStorage, 0) }),
  };
}
