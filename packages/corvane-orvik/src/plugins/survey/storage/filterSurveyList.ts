import { isFields } from '../../../core/values.ts';

/** The stored entries without those of this project whose survey no longer exists. */
export function filterSurveyList(
  surveys: readonly { id: unknown }[],
  stored: readonly unknown[] = [],
  pid: unknown,
): unknown[] {
  const ids = new Set(surveys.map(({ id }) => id));
  return stored.filter((entry) => {
    // Earlier versions stored bare ids.
    if (!isFields(entry)) return true;
    const exists = ids.has(entry.id);
    if (exists && entry.pid === undefined) entry.pid = pid;
    return exists || entry.pid !== pid;
  });
}
