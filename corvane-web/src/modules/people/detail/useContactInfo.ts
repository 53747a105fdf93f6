import { useCallback } from 'react';
import { useCoreSDK, useModel } from '#web/hooks/index.ts';

/** `contactInfoId` is an email address or the id of a personal contact. */
export function useContactInfo(contactInfoId: string) {
  const { peopleSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => peopleSDK.getContactInfoRM({ contactInfoId }), [peopleSDK, contactInfoId]),
  );
  const { data, error, isLoading = true, isVip = false } = value ?? {};
  return { data, error, isLoading, isVip, reload: () => model?.reload() };
}
