import dayjs from 'dayjs';

const prefixes = ['', 'K', 'M', 'G', 'T', 'P', 'E', 'Z', 'Y'];
const cyrillicPrefixes = ['', 'К', 'М', 'Г', 'Т', 'П', 'Э', 'З', 'И'];
/** Languages that write a blank before the unit. */
const spacedLanguages = ['es', 'id', 'ms', 'pt', 'pt-br', 'th', 'tr', 'vi'];
const unitBase = 1024;
const gibibyte = unitBase ** 3;

/** A number with its unit in the language of the date library: "1.5GB", "1,5 Go", "1,5 ГБ". */
function formatSizeInUnit(value: number, unit: number): string {
  const language = dayjs.locale();
  // Latin America writes a point, unlike Spain.
  const number = new Intl.NumberFormat(language === 'es' ? 'es-419' : language, {
    useGrouping: false,
    maximumFractionDigits: 20,
  }).format(value);
  if (language === 'fr') return `${number}\u00a0${prefixes[unit]}o`;
  if (language === 'ru') return `${number}\u00a0${cyrillicPrefixes[unit]}Б`;
  const blank = spacedLanguages.includes(language) ? '\u00a0' : '';
  return `${number}${blank}${prefixes[unit]}B`;
}

/** A byte count as people read it: "1KB", "2MB", "1.5GB". */
export function convertFileSizeToDisplayString(bytes: number, decimals?: number): string {
  if (!(bytes > 0)) return formatSizeInUnit(0, 1);
  if (bytes <= unitBase) return formatSizeInUnit(1, 1);

  const shownDecimals = decimals ?? (bytes > gibibyte ? 1 : 0);
  let value = bytes;
  let unit = 0;
  // Rounding can reach the next unit: 1023.99KB is 1MB.
  while (Number(value.toFixed(shownDecimals)) >= unitBase && unit < prefixes.length - 1) {
    value /= unitBase;
    unit++;
  }
  return formatSizeInUnit(Number(value.toFixed(shownDecimals)), unit);
}

/** A speed in bytes per millisecond as people read it: "1KB/S". */
export function formatBpmsSpeed(speedBpms: number): string {
  return `${convertFileSizeToDisplayString(speedBpms * 1000)}/S`;
}

/** A share as a percentage text; above the total it goes over 100%. */
export function resolvePercentageRate(share: {
  value: number;
  total: number;
  precision?: number;
}): string {
  const { value, total, precision = 2 } = share;
  if (total === 0 || value === 0) return '0%';
  if (value === total) return '100%';
  return `${((value / total) * 100).toFixed(precision)}%`;
}
