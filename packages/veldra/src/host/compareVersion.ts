const toNumbers = (version: string) =>
  version.split('.').map((part) => Number.parseInt(part, 10) || 0);

/**
 * Whether `origin` counts as at least `target`. Both should have equally many parts: 2.7 is at
 * least 2.7.1, and 2.7.1 isn't at least 2.7.
 */
export function compareVersion(origin: string, target: string): boolean {
  const targetParts = toNumbers(target);
  for (const [index, part] of toNumbers(origin).entries()) {
    const targetPart = targetParts[index];
    if (targetPart === undefined) return false;
    if (part !== targetPart) return part > targetPart;
  }
  return true;
}
