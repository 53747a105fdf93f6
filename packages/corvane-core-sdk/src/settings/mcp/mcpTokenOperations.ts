import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** Resolves to the token with its secret `value`, which cannot be read again. `expireIn` is in seconds. */
export async function createMcpToken(
  deps: SettingsDeps,
  { comment, expireIn }: { comment: string; expireIn?: number },
) {
  const result = await deps.requestClient.request('CreateMcpToken', {
    comment,
    // Older services reject the field.
    ...(expireIn !== undefined && { expireIn }),
  });
  // The token may exist even if the response was lost.
  deps.globalEventBus.emit('McpTokenCreate', {});
  return result.applyOnOk(({ token }) => token);
}

export function deleteMcpToken(deps: SettingsDeps, { id }: { id: string }) {
  return announce(deps, deps.requestClient.request('DeleteMcpToken', { id }), 'McpTokenDelete', {});
}
