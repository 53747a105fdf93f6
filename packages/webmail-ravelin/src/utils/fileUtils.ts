const units = ['KB', 'MB', 'GB', 'TB', 'PB'];

export const fileUtils = {
  /** In lower case, without the dot. */
  getFileExtName(name?: string | null): string {
    const [, extension = ''] = /\.([^.]*)$/.exec(name ?? '') ?? [];
    return extension.toLowerCase();
  },

  /** Smaller files than 1 KB count as 1 KB. */
  formatFileSize(bytes: number, decimals = 0): string {
    if (bytes === 0) return '0KB';
    if (bytes < 1024) return '1KB';
    let size = bytes / 1024;
    let unit = 0;
    while (size >= 1024 && unit < units.length - 1) {
      size /= 1024;
      unit += 1;
    }
    return `${size.toFixed(decimals)}${units[unit]}`;
  },
};
