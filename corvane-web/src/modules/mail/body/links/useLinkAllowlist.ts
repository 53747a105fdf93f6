import { useMemo } from 'react';
import { useGlobalEnv } from '#web/hooks/index.ts';
import { type LinkAllowlist, parseLinkAllowlist } from './linkAllowlist.ts';

/** The hosts and system senders that the account's organisation trusts. */
export function useLinkAllowlist(): LinkAllowlist {
  const json = useGlobalEnv('stringConfig')?.linkAllowlist;
  return useMemo(() => parseLinkAllowlist(json), [json]);
}
