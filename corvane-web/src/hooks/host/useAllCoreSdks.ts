import { useObservable } from 'corvane-component';
import { useEffect, useMemo, useState } from 'react';
import { isShallowEqual } from '#web/utils/isShallowEqual.ts';
import { useAccounts } from './accounts.ts';
import { type CoreSDK, useCoreSDK } from './coreSDK.tsx';

/** The SDKs of all accounts that are signed in. The current one's is there at once. */
export function useAllCoreSdks(): readonly CoreSDK[] {
  const current = useCoreSDK();
  const { accountList, getAccountCoreSdk } = useAccounts();
  const accounts = useObservable(accountList);
  const [others, setOthers] = useState<readonly CoreSDK[]>([]);
  const { accountId: currentId } = current;

  useEffect(() => {
    if (!accounts?.isOk()) return;
    let isLatest = true;
    const otherIds = accounts.value
      .map(({ accountId }) => accountId)
      .filter((id) => id !== currentId);
    void Promise.all(otherIds.map(getAccountCoreSdk)).then((results) => {
      const sdks = results.flatMap((sdk) => (sdk.isOk() ? [sdk.value] : []));
      if (isLatest) setOthers((last) => (isShallowEqual(last, sdks) ? last : sdks));
    });
    return () => {
      isLatest = false;
    };
  }, [accounts, getAccountCoreSdk, currentId]);

  return useMemo(
    () => [current, ...others.filter(({ accountId }) => accountId !== current.accountId)],
    [current, others],
  );
}
