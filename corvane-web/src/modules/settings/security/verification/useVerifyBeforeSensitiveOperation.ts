import { SecurityOperationTypes } from 'corvane-interface';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSensitiveOperation } from './useSensitiveOperation.tsx';
import { useValidateIdentity } from './useValidateIdentity.tsx';

/**
 * Checks the user's identity in the way that the account's service supports. Render
 * `modalPlaceholder`, and go on only if the result's `isSuccess` is true.
 */
export function useVerifyBeforeSensitiveOperation() {
  const { t } = useTranslation();
  const { enableSensitiveOperationAPI } = useFeatureSet();
  const { sensitiveOperate, modalPlaceholder } = useSensitiveOperation();
  const { validateIdentity, modal } = useValidateIdentity();

  const verifyOperation = (operationType: SecurityOperationTypes) =>
    enableSensitiveOperationAPI
      ? sensitiveOperate({ action: 'auth', modalTitle: t('setting.security.vaildate.title') })
      : validateIdentity({ operationType });

  return {
    verify: () => verifyOperation(SecurityOperationTypes.ModifySensitiveOption),
    /** For changes that the older check knows by a name of their own. */
    verifyOperation,
    modalPlaceholder: enableSensitiveOperationAPI ? modalPlaceholder : modal,
  };
}
