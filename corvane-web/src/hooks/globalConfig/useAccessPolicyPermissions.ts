import { useReactiveValue } from 'corvane-component';
import type { AccessPolicy } from 'corvane-core-sdk';
import { useMemo } from 'react';
import { customConfiguration } from '#common/customConfig/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';

/** Only "allowed" permits an operation; "denied" shows the policy hint, "loading" shows none. */
export function useAccessPolicyPermissions(): AccessPolicy {
  const policy = useReactiveValue(useCoreSDK().globalConfigSDK.getAccessPolicyRM()).value;
  const isPreviewOff = customConfiguration.features.disableMailAttachmentPreview;
  return useMemo(
    () => (isPreviewOff ? { ...policy, attachmentPreview: 'denied' } : policy),
    [policy, isPreviewOff],
  );
}

type GuardedAction = { action?: unknown; disabledTooltip?: string };

/** Returns a function that applies the access policy to a command. */
export function useDownloadShareGuard() {
  const { t } = useTranslation();
  const decision = useAccessPolicyPermissions().mailAndAttachmentDownloadAndShare;
  return <Action extends GuardedAction>(menuAction: Action): Action => {
    if (!menuAction.action) return menuAction;
    return {
      ...menuAction,
      action: decision === 'allowed' ? menuAction.action : undefined,
      disabledTooltip: decision === 'denied' ? t('iam.operation.denied.tooltip') : undefined,
    };
  };
}

/** Applies the access policy to a command that downloads or shares mail content. */
export function useDownloadShareMenuAction<Action extends GuardedAction>(
  menuAction: Action,
): Action {
  return useDownloadShareGuard()(menuAction);
}
