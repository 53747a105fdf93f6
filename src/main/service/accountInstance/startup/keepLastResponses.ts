import { ok } from 'corvane-err-utils';
import type { RequestClient, RequestResponse } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import { AppConfigKey, type UserStorage } from '../../storage/index.ts';
import { hasNetworkFailure } from './hasNetworkFailure.ts';

/**
 * Where a response is kept that a start without a connection needs. Pages permit nothing without an
 * access policy, so not even a cached attachment could be opened; and mail that is written offline
 * would lack its signature.
 */
function getConfigKey(key: string, parameters: object): AppConfigKey | undefined {
  switch (key) {
    case 'ConditionalAccessCheckMyAccesses':
      return AppConfigKey.AccessPolicy;
    case 'SettingGeneralGetSignatureExtList':
      return AppConfigKey.Signatures;
    case 'GetBusinessSignatureList':
      return AppConfigKey.BusinessSignatures;
    case 'SettingGeneralGetSignatureExt':
      return 'signatureId' in parameters ? `Signature:${parameters.signatureId}` : undefined;
  }
}

/**
 * Serves the last known response to some requests while the service is unreachable. It says so, since
 * it lacks whatever was saved in the meantime.
 */
export function keepLastResponses(
  client: RequestClient,
  storage: Pick<UserStorage, 'getAppConfig' | 'setAppConfig'>,
): RequestClient {
  return {
    ...client,
    async request(key, parameters) {
      const result = await client.request(key, parameters);
      const configKey = getConfigKey(key, parameters);
      if (!configKey) return result;
      if (result.isOk()) await storage.setAppConfig(configKey, JSON.stringify(result.value));
      if (result.isOk() || !hasNetworkFailure(result.value)) return result;
      const stored = await storage.getAppConfig(configKey);
      const kept = jsonParse((stored.isOk() && stored.value) || '');
      if (kept.isErr()) return result;
      return ok({ ...Object(kept.value), isKept: true } as RequestResponse<typeof key>);
    },
  };
}
