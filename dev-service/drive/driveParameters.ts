/*
 * Validates the parameters that name drives and items, and builds the `Drive` for the access
 * checks, which compare owners exactly and so need the lowercase form.
 */
import { z } from 'zod';
import { type Drive, netDisk, transferStation } from './DriveStore.ts';

/** The parameters by which a request names a drive. */
export const storage = {
  storageOwner: z.string().toLowerCase(),
  storageType: z.enum([netDisk, transferStation]),
};

export const itemName = z.string().min(1).max(255);

export function toDrive(parameters: { storageOwner: string; storageType: string }): Drive {
  return { owner: parameters.storageOwner, storageType: parameters.storageType };
}
