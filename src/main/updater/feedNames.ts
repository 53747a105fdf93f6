/** The release channel of a version: "beta" for "1.2.0-beta.3", "latest" without a suffix. */
export function getUpdateChannel(version: string): string {
  return /-([^.]*)/.exec(version)?.[1] || 'latest';
}

/** The architecture that the feed files its packages under. Windows has only two kinds. */
export function getPackageArch(platform: string, actualArch: string): string {
  if (platform !== 'win32') return actualArch;
  return actualArch === 'ia32' || actualArch === 'x86' ? 'ia32' : 'x64';
}
