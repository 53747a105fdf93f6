import { ok } from 'corvane-err-utils';
import type { RequestClient, RequestResponse } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import { AppConfigKey, type UserStorage } from '../../storage/index.ts';
import { hasNetworkFailure } from './hasNetworkFailure.ts';

/**
 * Serves the last known access policy while the service is unreachable. Pages permit nothing without
 * one, so after an offline start not even a cached attachment could be opened.
 */
export function keepLastAccessPolicy(
  client: RequestClient,
  storage: Pick<UserStorage, 'getAppConfig' | 'setAppConfig'>,
): RequestClient {
  return {
    ...client,
    async request(key, parameters) {
      const result = await client.request(key, parameters);
      if (key !== 'ConditionalAccessCheckMyAccesses') return result;
      if (result.isOk())
        await storage.setAppConfig(AppConfigKey.AccessPolicy, JSON.stringify(result.value));
      if (result.isOk() || !hasNetworkFailure(result.value)) return result;
      const stored = await storage.getAppConfig(AppConfigKey.AccessPolicy);
      const policy = jsonParse((stored.isOk() && stored.value) || '');
      return policy.isOk() ? ok(policy.value as RequestResponse<typeof key>) : result;
    },
  };
}
