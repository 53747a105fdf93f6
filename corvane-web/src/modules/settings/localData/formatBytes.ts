import { formatSizeInUnit } from 'corvane-utils';

const largestUnit = 4;

/** A byte count with one decimal at most: "512 B", "1.5 KB". */
export function formatBytes(bytes: number): string {
  let amount = bytes;
  let unit = 0;
  while (amount >= 1024 && unit < largestUnit) {
    amount /= 1024;
    unit++;
  }
  return formatSizeInUnit(Number(amount.toFixed(1)), unit, ' ');
}
