const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];
const unitBase = 1024;
const gibibyte = unitBase ** 3;

/** A byte count as people read it: "1KB", "2MB", "1.5GB". */
export function convertFileSizeToDisplayString(bytes: number, decimals?: number): string {
  if (!(bytes > 0)) return '0KB';
  if (bytes <= unitBase) return '1KB';

  const shownDecimals = decimals ?? (bytes > gibibyte ? 1 : 0);
  let value = bytes;
  let unit = 0;
  // Rounding can reach the next unit: 1023.99KB is 1MB.
  while (Number(value.toFixed(shownDecimals)) >= unitBase && unit < units.length - 1) {
    value /= unitBase;
    unit++;
  }
  return `${Number(value.toFixed(shownDecimals))}${units[unit]}`;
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
