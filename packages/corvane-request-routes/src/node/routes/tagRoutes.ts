import { NumericBoolean } from 'corvane-interface';
import type { RequestParameters } from '../../requestContracts.ts';
import type { RouteFamily } from './RouteFamily.ts';

type TagKey = 'NavigateCreateTag' | 'NavigateUpdateTag' | 'NavigateInitSystemTags';

/** The server lists smart tags from its cached user profile, so changing them must refresh it. */
export const createTagRoutes: RouteFamily = ({ call, webMailServerHttpClient }) => {
  const withContextRefresh =
    <Key extends TagKey>(key: Key) =>
    async (parameters: RequestParameters<Key>) => {
      const response = await call(key, parameters);
      // The tag is saved either way; a failed refresh only delays it in the list.
      if (response.isOk()) {
        const refreshUser = NumericBoolean.True;
        await webMailServerHttpClient.post('ajax/navigate/refreshContext.txt', { refreshUser });
      }
      return response;
    };

  return {
    NavigateCreateTag: withContextRefresh('NavigateCreateTag'),
    NavigateUpdateTag: withContextRefresh('NavigateUpdateTag'),
    NavigateInitSystemTags: withContextRefresh('NavigateInitSystemTags'),
  };
};
