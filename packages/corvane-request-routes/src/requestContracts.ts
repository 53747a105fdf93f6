import type { RequestKey } from 'corvane-interface';

/**
 * The requests whose parameters and answers are known, as operations. A family of keys stands in an
 * interface of its own, which this one extends.
 */
// biome-ignore lint/suspicious/noEmptyInterface: families follow
export interface RequestContracts {}

/** A parameter record of any shape. */
export type RequestRecord = Readonly<Record<string, unknown>>;

/** What a request key takes. */
export type RequestParameters<Key extends RequestKey> = Key extends keyof RequestContracts
  ? Parameters<RequestContracts[Key]>[0]
  : RequestRecord;

/** What a request key answers when it succeeds. */
export type RequestAnswer<Key extends RequestKey> = Key extends keyof RequestContracts
  ? ReturnType<RequestContracts[Key]>
  : unknown;
