import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import i18next from 'i18next';

const units = [
  ['week', 7 * 24 * 60],
  ['day', 24 * 60],
  ['hour', 60],
] as const;

/** Languages whose unit words must agree with the number. */
const inflectingLanguages = new Set([
  'de-DE',
  'it-IT',
  'hu-HU',
  'pl-PL',
  'hi-IN',
  'es-419',
  'fr-FR',
  'pt-BR',
  'pt-PT',
  'ru-RU',
  'tr-TR',
  'ko-KR',
]);

/** A duration in the largest unit that expresses it in whole or half steps. */
export function formatDuration(minutes: number): string {
  const fitting = units.find(([, size]) => minutes !== 0 && minutes % (size / 2) === 0);
  const [unit, size] = fitting ?? (['minute', 1] as const);
  const value = minutes / size;
  const language = convertToRFC5646LanguageFormat(i18next.language);
  return inflectingLanguages.has(language)
    ? new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'long' }).format(value)
    : `${new Intl.NumberFormat(language).format(value)} ${i18next.t(`misctext.${unit}`)}`;
}

const SecondsPerDay = 86_400;

export type BigAttachExpiryDisplay = { label: string; severity: 'normal' | 'warning' | 'expired' };

/** How long a large attachment can still be downloaded. */
export function getBigAttachExpiryDisplay({
  expiresInSeconds = 0,
  neverExpires,
}: {
  expiresInSeconds?: number;
  neverExpires?: boolean;
}): BigAttachExpiryDisplay {
  const { t } = i18next;
  if (neverExpires) return { label: t('mail.large.attachment.unlimited'), severity: 'normal' };
  if (expiresInSeconds <= 0) {
    return { label: t('mail.large.attachment.expired'), severity: 'expired' };
  }
  if (expiresInSeconds <= SecondsPerDay) {
    return { label: t('mail.large.attachment.soon.expired'), severity: 'warning' };
  }
  const remainTime = Math.ceil(expiresInSeconds / SecondsPerDay);
  const days = t('mail.large.attachment.remain.time.day_other', { remainTime });
  return { label: t('mail.large.attachment.remain.time') + days, severity: 'normal' };
}

const remainTimeUnits = [
  ['days', 86_400_000],
  ['hours', 3_600_000],
  ['minutes', 60_000],
] as const;

/** The time until something expires or, for a negative time, since it expired. */
export function formatRemainTimeToText(remainMs: number): string {
  const state = remainMs > 0 ? 'remaining' : 'expired';
  const distance = Math.abs(remainMs);
  const fitting = remainTimeUnits.find(([, size]) => distance >= size);
  if (!fitting) return i18next.t(`remainTime.${state}.now`);
  const [unit, size] = fitting;
  return i18next.t(`remainTime.${state}.${unit}`, { count: Math.floor(distance / size) });
}
