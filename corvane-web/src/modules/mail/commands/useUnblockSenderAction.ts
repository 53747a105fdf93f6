import { useCoreSDK, useReportOutcome } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MenuAction } from './menuAction.ts';

/** Takes an email address off the blacklist. Pass it only for a sender who is blocked. */
export function useUnblockSenderAction({ address }: { address?: string }): MenuAction {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const report = useReportOutcome();
  const title = t('mail.sender.unblock');
  if (!address) return { title };
  return {
    title,
    action: async () =>
      report(await settingsSDK.deleteBlackList([address]), {
        successText: t('mail.sender.unblock.success'),
        failureKey: 'mail.sender.unblock.failed',
      }),
  };
}
