import { useMemo } from 'react';
import { type LinkAllowlist, parseLinkAllowlist } from '#common/linkAllowlist.ts';
import { useGlobalEnv } from '../globalConfig/GlobalConfigProvider.tsx';

/** The hosts and system senders that the account's organisation trusts. */
export function useLinkAllowlist(): LinkAllowlist {
  const json = useGlobalEnv('stringConfig')?.linkAllowlist;
  return useMemo(() => parseLinkAllowlist(json), [json]);
}
