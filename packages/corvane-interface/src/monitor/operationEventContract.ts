import { GlobalErrCode } from 'corvane-err-utils';
import { lookupTable } from '../utils/lookupTable.ts';

/** The name of an error code; it differs from the value where that is an older form. */
export const globalErrorCodeKeyByValue = lookupTable<string>(
  Object.entries(GlobalErrCode).map(([name, value]) => [value, name]),
);
