/**
 * HTTP statuses that point to another address; 304 isn't among them.
 */
export const redirectStatuses: ReadonlySet<number> = new Set([301, 302, 303, 307, 308]);
