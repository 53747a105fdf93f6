/*
 * Subscribes a component to the detail of one imported mail and offers a way to reload it.
 */
import { useReactiveValue } from 'corvane-component';
import type { PSTMailSDK } from 'corvane-core-sdk/pst';
import { useMemo } from 'react';

export interface PstMailReference {
  mailId: string;
  pstMailSDK: PSTMailSDK;
}

export function usePSTMailDetail({ mailId, pstMailSDK }: PstMailReference) {
  // Kept between renders, so that the subscription and `reload` use the same model until the mail
  // or the SDK changes.
  const model = useMemo(() => pstMailSDK.getMailDetailRM({ mailId }), [pstMailSDK, mailId]);
  const { value } = useReactiveValue(model);
  return {
    data: value.detail,
    error: value.error,
    /** False while the state is still that of the previous mail. */
    isCurrentSnapshot: !value.detail || value.detail.mailId === mailId,
    reload: () => model.reload(),
  };
}
