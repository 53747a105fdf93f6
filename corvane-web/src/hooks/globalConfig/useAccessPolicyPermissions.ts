import { useReactiveValue } from 'corvane-component';
import type { AccessPolicy } from 'corvane-core-sdk';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';

/** Only "allowed" permits an operation; "denied" shows the policy hint, "loading" shows none. */
export function useAccessPolicyPermissions(): AccessPolicy {
  return useReactiveValue(useCoreSDK().globalConfigSDK.getAccessPolicyRM()).value;
}

/** Applies the access policy to a command that downloads or shares mail content. */
export function useDownloadShareMenuAction<
  Action extends { action?: unknown; disabledTooltip?: string },
>(menuAction: Action): Action {
  const { t } = useTranslation();
  const decision = useAccessPolicyPermissions().mailAndAttachmentDownloadAndShare;
  if (!menuAction.action) return menuAction;
  return {
    ...menuAction,
    action: decision === 'allowed' ? menuAction.action : undefined,
    disabledTooltip: decision === 'denied' ? t('iam.operation.denied.tooltip') : undefined,
  };
}
