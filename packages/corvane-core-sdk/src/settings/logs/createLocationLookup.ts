import { createLRUCachePromiseFn } from 'corvane-utils';
import type { SettingsDeps } from '../SettingsModel.ts';

/** Lookups made close together travel in one batch. A log requests them again as it scrolls. */
export const createLocationLookup = ({ requestClient }: SettingsDeps) =>
  createLRUCachePromiseFn({
    promiseFn: (ip: string) => requestClient.request('GetLocationByIp', { ip }),
    calcCacheKeyFn: (ip) => ip,
    config: { maxSize: 500, maxAgeMs: 60 * 60 * 1000 },
  });
