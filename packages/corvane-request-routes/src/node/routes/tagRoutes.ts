import { type Endpoint, NumericBoolean, requestEndpoints } from 'corvane-interface';
import type { RequestParameters, RequestResponse } from '../../requestContracts.ts';
import type { RouteFamily } from './RouteFamily.ts';

const refreshContextEndpoint: Endpoint = {
  interface: 'webmail',
  method: 'POST',
  path: 'ajax/navigate/refreshContext.txt',
};

type TagKey = 'NavigateCreateTag' | 'NavigateUpdateTag' | 'NavigateInitSystemTags';

/** The server lists smart tags from its cached user profile, so changing them must refresh it. */
export const createTagRoutes: RouteFamily = ({ call }) => {
  const refreshContext = () => call(refreshContextEndpoint, { refreshUser: NumericBoolean.True });

  const withContextRefresh =
    <Key extends TagKey>(key: Key) =>
    async (parameters: RequestParameters<Key>) => {
      const response = await call<RequestResponse<Key>>(requestEndpoints[key], parameters);
      // The tag is saved either way; a failed refresh only delays it in the list.
      if (response.isOk()) await refreshContext();
      return response;
    };

  return {
    NavigateCreateTag: withContextRefresh('NavigateCreateTag'),
    NavigateUpdateTag: withContextRefresh('NavigateUpdateTag'),
    NavigateInitSystemTags: withContextRefresh('NavigateInitSystemTags'),
  };
};
