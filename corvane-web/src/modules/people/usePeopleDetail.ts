import type { PeopleDetailScope, PeopleDetailValue } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { useCoreSDK, useFeatureSet, useModel } from '#web/hooks/index.ts';

/** What is known about an email address. Keep the identity of `scopes` stable. */
export function usePeopleDetail({
  email,
  scopes,
}: {
  email: string | undefined;
  scopes: readonly PeopleDetailScope[];
}): PeopleDetailValue | undefined {
  const { peopleSDK } = useCoreSDK();
  const { enableContactCustomFields: enableCustomFields } = useFeatureSet();
  const getModel = useCallback(
    () =>
      email ? peopleSDK.getPeopleDetailRMByEmail({ email, scopes, enableCustomFields }) : undefined,
    [peopleSDK, email, scopes, enableCustomFields],
  );
  return useModel(getModel).value;
}
