import { type DriveItem, transferStation } from './DriveStore.ts';

const transferLifetimeMs = 30 * 24 * 60 * 60 * 1000;

/** How long a file stays in the transfer station, in milliseconds. */
export const remainTimeOf = ({ createdAt }: DriveItem) =>
  createdAt + transferLifetimeMs - Date.now();

/** The public link to a file lasts as long as the file. */
export function linkExpiry(item: DriveItem): { neverExpires?: true; expiresInSeconds?: number } {
  if (item.storageType !== transferStation) return { neverExpires: true };
  return { expiresInSeconds: Math.max(0, Math.floor(remainTimeOf(item) / 1000)) };
}
