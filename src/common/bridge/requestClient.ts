/*
 * Carries requests through a single method, with account and route as data, so another route needs
 * no method here.
 */
import type { SerializedResult } from 'corvane-err-utils';
import type { ContractKey, RequestRecord } from 'corvane-request-routes';

export interface RequestClientContract {
  methods: {
    request(call: RequestCall): SerializedResult;
  };
  events: Record<never, never>;
}

/** One request of one account. */
export interface RequestCall {
  accountId: string;
  apiKey: ContractKey;
  param?: RequestRecord;
}
