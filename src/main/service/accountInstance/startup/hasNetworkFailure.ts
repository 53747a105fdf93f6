import { type BasicError, isBasicErrorType, isNetworkFailure } from 'corvane-err-utils';

/** Whether a failure came from the network, at one of several addresses or as the cause of another. */
export function hasNetworkFailure(error: BasicError): boolean {
  const attempts = 'allErrors' in error && Array.isArray(error.allErrors) ? error.allErrors : [];
  return (
    isNetworkFailure(error.code) ||
    [...attempts, error.cause].filter(isBasicErrorType).some(hasNetworkFailure)
  );
}
