import { useReactiveValue } from 'corvane-component';
import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** A contact's display name. Empty while it loads. */
export function ContactName({ email }: { email: string }) {
  const { peopleSDK } = useCoreSDK();
  const model = useMemo(
    () => peopleSDK.getContactInfoRM({ contactInfoId: email }),
    [peopleSDK, email],
  );
  return useReactiveValue(model).value.data?.baseInfo.displayName ?? '';
}
