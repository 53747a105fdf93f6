/*
 * Gives components the reactive model of what is known about an email address, or just its current
 * value.
 */
import type { PeopleDetailScope, PeopleDetailValue } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { useCoreSDK, useFeatureSet, useModel } from '#web/hooks/index.ts';

interface PeopleDetailQuery {
  email: string | undefined;
  /** Keep its identity stable. */
  scopes: readonly PeopleDetailScope[];
}

export function usePeopleDetailModel({ email, scopes }: PeopleDetailQuery) {
  const { peopleSDK } = useCoreSDK();
  const { enableContactCustomFields: enableCustomFields } = useFeatureSet();
  // The callback changes only with its inputs. A `scopes` array created during render would make
  // it new each time, and `useModel` would get a different function on every render. Without an
  // email there is no model.
  const getModel = useCallback(
    () =>
      email ? peopleSDK.getPeopleDetailRMByEmail({ email, scopes, enableCustomFields }) : undefined,
    [peopleSDK, email, scopes, enableCustomFields],
  );
  return useModel(getModel);
}

/** What is known about an email address. */
export function usePeopleDetail(query: PeopleDetailQuery): PeopleDetailValue | undefined {
  return usePeopleDetailModel(query).value;
}
