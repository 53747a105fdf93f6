import type { EitherResult } from 'corvane-err-utils';
import type { RequestKey } from 'corvane-interface';
import type { RequestAnswer, RequestParameters } from './requestContracts.ts';

/** The way of one account's features to the mail service; pages and main process see the same. */
export interface RequestClient {
  /** Sends a request; it never rejects. */
  request<Key extends RequestKey>(
    key: Key,
    parameters: RequestParameters<Key>,
  ): Promise<EitherResult<RequestAnswer<Key>>>;
}
