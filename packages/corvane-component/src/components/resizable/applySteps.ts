/** Returns the next data value in one direction, or nothing at the data's bound. */
export type DataStep<Data> = (data: Data) => Data | undefined;

/**
 * Takes up to `count` steps from `base`; fewer steps than requested mean that the bound was
 * reached.
 */
export function applySteps<Data>(base: Data, count: number, step: DataStep<Data>) {
  let data = base;
  for (let steps = 0; steps < count; steps += 1) {
    const next = step(data);
    if (next === undefined) return { data, steps };
    data = next;
  }
  return { data, steps: count };
}
