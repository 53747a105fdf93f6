import { useReactiveModelResource } from 'corvane-component';
import type {
  PeopleDetailReactiveModel,
  PeopleDetailScope,
  PeopleDetailValue,
} from 'corvane-core-sdk';
import { useEffect } from 'react';
import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';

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
  const { resource, connectReactiveModel } = useReactiveModelResource<PeopleDetailReactiveModel>();
  useEffect(() => {
    if (!email) return;
    return connectReactiveModel(() => ({
      model: peopleSDK.getPeopleDetailRMByEmail({ email, scopes, enableCustomFields }),
    }));
  }, [connectReactiveModel, peopleSDK, email, scopes, enableCustomFields]);
  return resource?.value;
}
