/** Skips empty names. */
export function joinClassNames(...names: (string | null | undefined | false | 0)[]): string {
  return names.filter(Boolean).join(' ');
}
