import { useCallback } from 'react';
import { useCoreSDK, useIsOffline, useModel, useReloadWhenShown } from '#web/hooks/index.ts';

/**
 * `contactInfoId` is an email address or the id of a personal contact. With `refetch`, a cached
 * contact is loaded again.
 */
export function useContactInfo(contactInfoId: string, { refetch = false } = {}) {
  const { peopleSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => {
      const info = peopleSDK.getContactInfoRM({ contactInfoId });
      if (refetch && !info.value.isLoading) info.reload();
      return info;
    }, [peopleSDK, contactInfoId, refetch]),
  );
  const isOffline = useIsOffline();
  useReloadWhenShown(model, () => !isOffline);
  const { data, error, isLoading = true, isVip = false } = value ?? {};
  return { data, error, isLoading, isVip, reload: () => model?.reload() };
}
