import type { MailListBodies } from './mailListRequests.ts';
import type { MailReadingBodies } from './mailReadingBodies.ts';

/** The service's own body for keys whose route converts it into the contract's response. */
export type ConvertedBodies = MailReadingBodies & MailListBodies;
