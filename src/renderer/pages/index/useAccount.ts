import { deserializeResult } from 'corvane-err-utils';
import { useEffect, useState } from 'react';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import { norvo } from '../../norvo.ts';

const byUse: readonly AccountInfo['status'][] = ['ready', 'offline', 'reauth_required'];

/** The account that the user works with: the first that runs, else one that could run again. */
export function useAccount(): AccountInfo | undefined {
  const [account, setAccount] = useState<AccountInfo>();

  useEffect(() => {
    async function refresh() {
      const accounts = deserializeResult(await norvo.accountManager.getAccountList());
      if (accounts.isErr()) return;
      const [first] = accounts.value.toSorted(
        (one, other) => byUse.indexOf(one.status) - byUse.indexOf(other.status),
      );
      setAccount(first);
    }
    const stop = norvo.accountManager.on('accountListChanged', refresh);
    void refresh();
    return stop;
  }, []);

  return account;
}
