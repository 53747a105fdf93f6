/*
 * Answers requests for avatar URIs through the resolver of the account that the URI names; a
 * document request is refused, and an unreadable URI or an account without a usable instance gets
 * a 404.
 */
import type { EitherResult } from 'corvane-err-utils';
import { parseAvatarUri } from '#common/customProtocol/index.ts';
import type { SchemeHandler } from '../../host/index.ts';
import type { AvatarResolver } from './createAvatarResolver.ts';

const notFound = (body: string) => ({ status: 404, body, contentType: 'text/plain' });

export function createAvatarSchemeHandler(
  getInstance: (
    accountId: string,
  ) => Promise<EitherResult<{ avatarResolver: AvatarResolver }>> | undefined,
): SchemeHandler {
  return async ({ url, resourceType }) => {
    if (resourceType === 'document') return { refused: true };
    const avatar = parseAvatarUri(url);
    // An unreadable URI skips the lookup; `getInstance` may also return undefined instead of a
    // promise.
    const instance = avatar && (await getInstance(avatar.accountId));
    if (!avatar || !instance) return notFound('Not Found');
    if (instance.isOk()) return instance.value.avatarResolver(avatar);
    return notFound(`Not Found: account instance error for ${avatar.accountId}`);
  };
}
