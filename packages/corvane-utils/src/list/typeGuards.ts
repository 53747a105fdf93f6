/** Whether a value is there; made for filtering lists. */
export function notUndefined<T>(value: T | undefined): value is T {
  return value !== undefined;
}

/** Whether a value is not null; made for filtering lists. */
export function notNull<T>(value: T | null): value is T {
  return value !== null;
}
