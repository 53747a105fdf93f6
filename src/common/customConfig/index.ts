// The start condition "corvane-local" chooses the edition (see "imports" in package.json).
import { edition } from '#edition';
import type { CustomConfiguration } from './customConfiguration.ts';

export type {
  CustomConfiguration,
  EditionFeatures,
  OutsideFile,
  TelemetryAddresses,
} from './customConfiguration.ts';

/** The edition that this build is. */
export const customConfiguration: CustomConfiguration = edition;
