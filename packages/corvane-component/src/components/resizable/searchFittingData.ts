import { applySteps, type DataStep } from './applySteps.ts';

/**
 * Searches the largest data value that fits: yields each candidate, takes whether it fits and
 * returns the response. The number of candidates grows with the logarithm of the steps between.
 */
export function* searchFittingData<Data>(
  base: Data,
  shrinkData: DataStep<Data>,
  growData: DataStep<Data>,
): Generator<Data, Data, boolean> {
  const baseFits = yield base;
  const step = baseFits ? growData : shrinkData;
  let near = { data: base, steps: 0 };
  let far = applySteps(base, 1, step);
  while (far.steps > near.steps && (yield far.data) === baseFits) {
    near = far;
    far = applySteps(base, near.steps * 2, step);
  }
  while (far.steps > near.steps + 1) {
    const halfway = Math.floor((near.steps + far.steps) / 2);
    const middle = applySteps(base, halfway, step);
    const middleFits: boolean = yield middle.data;
    if (middleFits === baseFits) near = middle;
    else far = middle;
  }
  return baseFits ? near.data : far.data;
}
