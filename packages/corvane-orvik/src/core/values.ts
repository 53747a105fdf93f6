export type Fields = Record<string, unknown>;

/** A value as it travels. Absent for what carries no information, or can't be written. */
export type SentValue = string | number | boolean | undefined;

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' &&
  value !== null &&
  Object.prototype.toString.call(value) === '[object Object]';

/** Records and arrays travel as JSON. */
export function itemToString(value: unknown): SentValue {
  if (typeof value === 'string') return value || undefined;
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  if (!isFields(value) && !Array.isArray(value)) return undefined;
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

/** Whether `b` has every entry of `a`, records by the same rule. */
export function isInObjectInclude(a: unknown, b: unknown): boolean {
  if (!isFields(a) || !isFields(b)) return false;
  return Object.entries(a).every(([key, value]) =>
    isFields(value) ? isInObjectInclude(value, b[key]) : key in b && value === b[key],
  );
}

/** The entries that have a value to send. */
export function toSentFields(fields: Fields): Record<string, NonNullable<SentValue>> {
  const sent: Record<string, NonNullable<SentValue>> = {};
  for (const key in fields) {
    const value = itemToString(fields[key]);
    if (value !== undefined) sent[key] = value;
  }
  return sent;
}
