import { BytesPerKB, type SizeRange, toKB } from '../ruleValues.ts';

/** Rounds both bounds up to whole kilobytes, as the input shows them. */
export function normalizeSizeRangeForForm({ min, max }: SizeRange): SizeRange {
  const [minKB, maxKB] = [toKB(min), toKB(max)];
  return { min: minKB && minKB * BytesPerKB, max: maxKB && maxKB * BytesPerKB };
}

/** A bound that the user has not changed keeps its exact number of bytes. */
export function mergeSizeRangeChangeForForm(
  stored: SizeRange,
  shown: SizeRange,
  changed: SizeRange,
): SizeRange {
  const pick = (bound: keyof SizeRange) =>
    (changed[bound] === shown[bound] ? stored : changed)[bound];
  return { min: pick('min'), max: pick('max') };
}
