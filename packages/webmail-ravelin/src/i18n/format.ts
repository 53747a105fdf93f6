import { encode } from 'html-entities';

/** Replaces `{0}`, `{1}`, … by the values of the list, and those beyond its end by nothing. */
export function formatByArr(
  text: string | null | undefined,
  values: readonly unknown[],
  isEncoded = false,
): string {
  return replace(text, /\{(\d+)\}/g, (index) => values[Number(index)], isEncoded);
}

/** Replaces `{name}` by the value of that name; by nothing if it is missing, empty, 0 or false. */
export function formatByMap(
  text: string | null | undefined,
  values: Readonly<Record<string, unknown>>,
  isEncoded = false,
): string {
  // Names may hold digits, capitals and the punctuation between `.` and `_`, but no hyphen.
  return replace(text, /\{([a-z.-_]+)\}/g, (name) => values[name] || '', isEncoded);
}

function replace(
  text: string | null | undefined,
  placeholder: RegExp,
  getValue: (name: string) => unknown,
  isEncoded: boolean,
): string {
  return (text ?? '').replace(placeholder, (_, name: string) => {
    const value = String(getValue(name) ?? '');
    return isEncoded ? encode(value) : value;
  });
}
