/** Calls an optional handler; an array is spread into its arguments. */
export function notify<Args extends unknown[]>(
  handler: ((...args: Args) => void) | undefined,
  args: Args | (Args extends [infer Only] ? Only : never),
): void {
  // A handler whose single argument is itself an array needs it wrapped, as in `[[1, 2]]`;
  // otherwise its elements become separate arguments.
  if (handler) Reflect.apply(handler, undefined, Array.isArray(args) ? args : [args]);
}

let idCount = 0;

export function uniqueId(prefix = ''): string {
  return `${prefix}${++idCount}`;
}

export function classNames(...names: (string | false | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}

/**
 * When the bounds cross, `lower` wins: `clamp(5, 8, 3)` gives 8.
 */
export const clamp = (value: number, lower: number, upper: number) =>
  Math.max(lower, Math.min(upper, value));
