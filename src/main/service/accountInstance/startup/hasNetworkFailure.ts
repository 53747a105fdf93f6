import { type BasicError, isBasicErrorType, isServiceUnreachable } from 'corvane-err-utils';

/** Whether the service was out of reach at one of several addresses, or as the cause of a failure. */
export function hasNetworkFailure(error: BasicError): boolean {
  const attempts = 'allErrors' in error && Array.isArray(error.allErrors) ? error.allErrors : [];
  return (
    isServiceUnreachable(error) ||
    [...attempts, error.cause].filter(isBasicErrorType).some(hasNetworkFailure)
  );
}
