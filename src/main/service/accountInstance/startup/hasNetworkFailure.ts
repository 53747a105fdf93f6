import { type BasicError, isBasicErrorType, isNetworkFailure } from 'corvane-err-utils';

/** What a proxy responds for a service that is down; it says nothing about the account. */
const outageStatuses: readonly unknown[] = [502, 503, 504];

/** Whether the service itself did not respond, so that trying again later makes sense. */
export function isServiceUnreachable({ code, httpStatus }: BasicError): boolean {
  return isNetworkFailure(code) || outageStatuses.includes(httpStatus);
}

/** Whether the service was out of reach at one of several addresses, or as the cause of a failure. */
export function hasNetworkFailure(error: BasicError): boolean {
  const attempts = 'allErrors' in error && Array.isArray(error.allErrors) ? error.allErrors : [];
  return (
    isServiceUnreachable(error) ||
    [...attempts, error.cause].filter(isBasicErrorType).some(hasNetworkFailure)
  );
}
