import { createPallwickSdk, type PallwickLogger } from './createPallwickSdk.ts';
import { getENV } from './environment.ts';

const log: PallwickLogger = (level, message, details) =>
  console[level](`[Pallwick] ${message}`, ...(details === undefined ? [] : [details]));

/** The design kit's way to the host. */
export const pallSdk = createPallwickSdk({ getEnvironment: getENV, log });

/** The writing widgets' way to the host. */
export const widgetSdk = createPallwickSdk({ getEnvironment: getENV });
