/**
 * Fills `target` in place with the values of `source` that it lacks; with `overwrite`, with all of
 * them. `undefined` counts as lacking, `null` as a value.
 */
export function extend<Target extends object, Source extends object>(
  target: Target | null | undefined,
  source: Source | null | undefined,
  overwrite = false,
): Target & Source {
  const filled: Record<string, unknown> = (target ?? {}) as Record<string, unknown>;
  for (const [key, value] of Object.entries(source ?? {})) {
    if (value !== undefined && (overwrite || filled[key] === undefined)) filled[key] = value;
  }
  return filled as Target & Source;
}
