/** What is needed to know of a toolbar's entry to place it. */
export interface MeasuredEntry {
  name: string;
  width: number;
  isSeparator?: boolean;
  /** The buttons that a collapse button stands for. */
  members?: readonly string[];
}

/**
 * Which entries to show in a toolbar of that width. When they don't all fit, the last group folds
 * into its button first. A group button whose members are shown is hidden.
 */
export function foldToolbar(entries: readonly MeasuredEntry[], width: number): boolean[] {
  const names = new Set(entries.map(({ name }) => name));
  const groups = entries.filter(({ members }) => members?.some((member) => names.has(member)));
  const folded = new Set<MeasuredEntry>();
  for (;;) {
    const visible = getVisible(entries, groups, folded);
    const total = entries.reduce((sum, entry, at) => sum + (visible[at] ? entry.width : 0), 0);
    const next = groups.findLast((group) => !folded.has(group));
    if (total <= width || !next) return visible;
    folded.add(next);
  }
}

function getVisible(
  entries: readonly MeasuredEntry[],
  groups: readonly MeasuredEntry[],
  folded: ReadonlySet<MeasuredEntry>,
): boolean[] {
  const hidden = new Set([...folded].flatMap(({ members }) => members ?? []));
  const isButtonShown = (entry: MeasuredEntry) =>
    !entry.isSeparator && !hidden.has(entry.name) && (!groups.includes(entry) || folded.has(entry));
  const visible = entries.map(isButtonShown);

  // A separator stands between two shown buttons.
  let pending: number | undefined;
  let hasButton = false;
  for (const [at, entry] of entries.entries()) {
    if (entry.isSeparator && hasButton) pending ??= at;
    if (!isButtonShown(entry)) continue;
    if (pending !== undefined) visible[pending] = true;
    pending = undefined;
    hasButton = true;
  }
  return visible;
}
