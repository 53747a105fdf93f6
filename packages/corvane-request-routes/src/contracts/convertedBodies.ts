import type { MailListBodies } from './mailListRequests.ts';
import type { MailReadingBodies } from './mailReadingBodies.ts';
import type { PeopleBodies } from './peopleRequests.ts';

/** The service's own body for keys whose route converts it into the contract's response. */
export type ConvertedBodies = PeopleBodies &
  MailReadingBodies &
  MailListBodies & { GetQuarantineBatchMailNumber: { total?: number } };
