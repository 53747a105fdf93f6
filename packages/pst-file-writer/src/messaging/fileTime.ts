const FILETIME_UNIX_EPOCH_OFFSET_MS = 11_644_473_600_000;
const FILETIME_TICKS_PER_MILLISECOND = 10_000n;
const MAXIMUM_FILETIME_UNIX_MS = 1_833_029_933_770_955;

/** Whether a point in time lies within what a PST file can store: from 1601 to the year 60056. */
export function isStorableTime(time: Date): boolean {
  const milliseconds = time.getTime();
  return milliseconds >= -FILETIME_UNIX_EPOCH_OFFSET_MS && milliseconds <= MAXIMUM_FILETIME_UNIX_MS;
}

/** A point in time as PST files store it: 100-nanosecond intervals since 1601. */
export function toFileTime(time: Date): bigint {
  return BigInt(time.getTime() + FILETIME_UNIX_EPOCH_OFFSET_MS) * FILETIME_TICKS_PER_MILLISECOND;
}
