import { getI18n } from 'react-i18next';

const units = [
  ['day', 86_400_000],
  ['hour', 3_600_000],
  ['minute', 60_000],
] as const;

/** Phrases how far ahead (positive) or past (negative) a moment is, given in milliseconds. */
export function convertDiffTimeToSpecText(
  time: number,
  displayTimeType?: 'notifyEventAppearTime',
): string {
  const { t } = getI18n();
  const [passed, ahead] = displayTimeType
    ? (['duration', 'startafter'] as const)
    : (['expire', 'start'] as const);
  const word = time < 0 ? passed : ahead;
  for (const [unit, length] of units) {
    const amount = Math.floor(Math.abs(time) / length);
    if (amount === 1) return t(`notification.${word}.${unit}`);
    if (amount > 1) return t(`notification.${word}.${unit}s`, { [unit]: amount });
  }
  return time <= 0 ? t(`notification.${passed}.just`) : t('notification.expire.soon');
}
