/** Timeout for requests to the API host that neither upload nor copy a file, in milliseconds. */
export const apiHostTimeout = 60_000;

/** Upload timeout, in milliseconds. */
export const uploadFileTimeout = 30 * 60_000;

/**
 * Timeout for saving and sending, in milliseconds. If it is too short, a retry sends a mail twice.
 */
export const mailWriteOperationTimeout = 5 * 60_000;

/** Timeout for the policy check that a send waits for, in milliseconds. */
export const policyCheckTimeout = 5_000;
