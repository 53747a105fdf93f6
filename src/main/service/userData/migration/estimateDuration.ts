export const ESTIMATED_MIGRATION_BYTES_PER_SECOND = 20 * 1024 * 1024;

const shortestSeconds = 60;

/** The seconds to tell a user for a move of so many bytes; rather too many than too few. */
export function estimateDurationSeconds(totalBytes: number): number {
  return Math.max(shortestSeconds, Math.ceil(totalBytes / ESTIMATED_MIGRATION_BYTES_PER_SECOND));
}
