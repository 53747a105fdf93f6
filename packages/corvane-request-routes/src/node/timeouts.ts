/** Upload timeout, in milliseconds. */
export const uploadFileTimeout = 30 * 60_000;

/**
 * Timeout for saving and sending, in milliseconds. If it is too short, a retry sends a mail twice.
 */
export const mailWriteOperationTimeout = 5 * 60_000;
