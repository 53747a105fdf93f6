/** Milliseconds that a file may take on its way to the service. */
export const uploadFileTimeout = 30 * 60_000;

/** Milliseconds for saving and sending: a mail that is given up too early is sent twice. */
export const mailWriteOperationTimeout = 5 * 60_000;
