/** The positions of ids in the order of the ids, without an object for each: there may be 200,000. */
export function sortPositions(ids: readonly number[]): number[] {
  return ids.map((_, position) => position).sort((a, b) => (ids[a] ?? 0) - (ids[b] ?? 0));
}
