const units = ['KB', 'MB', 'GB', 'TB'];

/** A byte count in the user's number format: "512 B", "1.5 KB". */
export function formatBytes(bytes: number, language: string): string {
  if (bytes < 1024) return `${bytes} B`;
  let amount = bytes / 1024;
  let unit = 0;
  while (amount >= 1024 && unit < units.length - 1) {
    amount /= 1024;
    unit++;
  }
  const format = new Intl.NumberFormat(language.replace('_', '-'), { maximumFractionDigits: 1 });
  return `${format.format(amount)} ${units[unit]}`;
}
