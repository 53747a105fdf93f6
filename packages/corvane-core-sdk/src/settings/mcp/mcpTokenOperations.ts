import { type EitherResult, ok } from 'corvane-err-utils';
import { mayBeDone, resendIfLost } from 'corvane-utils';
import { type IsAdded, noteItems } from '../../base/noteItems.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/**
 * Resolves to the token with its secret `value`, which cannot be read again: if that gets lost on its
 * way, the token is replaced. `expireIn` is in seconds.
 */
export async function createMcpToken(
  deps: SettingsDeps,
  { comment, expireIn }: { comment: string; expireIn?: number },
) {
  const noted = await noteItems(() => listTokens(deps));
  if (noted.isErr()) return noted;
  const create = () =>
    deps.requestClient.request('CreateMcpToken', {
      comment,
      // Older services reject the field.
      ...(expireIn !== undefined && { expireIn }),
    });
  let result = await create();
  if (result.isErr() && mayBeDone(result.value)) {
    const removed = await removeUnseenToken(deps, comment, noted.value);
    if (removed.isOk() && removed.value) result = await create();
  }
  // The token may exist even if the response was lost.
  deps.globalEventBus.emit('McpTokenCreate', {});
  return result.applyOnOk(({ token }) => token);
}

async function listTokens({ requestClient }: SettingsDeps) {
  const result = await requestClient.request('GetMcpTokens', {});
  return result.applyOnOk(({ tokens = [] }) => tokens);
}

/** Resolves to whether there was one. */
async function removeUnseenToken(
  deps: SettingsDeps,
  comment: string,
  isAdded: IsAdded,
): Promise<EitherResult<boolean>> {
  const tokens = await resendIfLost(() => listTokens(deps));
  if (tokens.isErr()) return tokens;
  const [unseen, ...others] = tokens.value.filter(
    (token) => token.comment === comment && isAdded(token),
  );
  // Another device may have created one at the same time, which is in use.
  if (!unseen || others.length > 0) return ok(false);
  return (await deleteMcpToken(deps, unseen)).applyOnOk(() => true);
}

export function deleteMcpToken(deps: SettingsDeps, { id }: { id: string }) {
  const write = deps.requestClient.request('DeleteMcpToken', { id });
  return announce(deps, write, 'McpTokenDelete', {});
}
