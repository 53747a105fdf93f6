import type { MailComposer } from '../../composer/useMailComposer.ts';
import { ConfidentialMailBanner, isPasswordMissing } from './ConfidentialMailBanner.tsx';
import { useConfidentialSetting } from './useConfidentialSetting.tsx';

export function useComposeConfidentialMail({
  mailData: { confidentialMailConfig: config },
  setConfidentialMailConfig,
}: Pick<MailComposer, 'mailData' | 'setConfidentialMailConfig'>) {
  const { updateConfidentialSetting, contextHolder } = useConfidentialSetting();

  /** Resolves to false if the user cancelled. */
  async function showSetting(): Promise<boolean> {
    const outcome = await updateConfidentialSetting(config);
    if (!outcome.isCancelled) setConfidentialMailConfig(outcome.value);
    return !outcome.isCancelled;
  }

  return {
    ctxHolder: contextHolder,
    banner: config && (
      <ConfidentialMailBanner
        config={config}
        onUpdate={showSetting}
        onRemove={() => setConfidentialMailConfig(undefined)}
      />
    ),
    showSetting,
    /** A draft doesn't store its password, so a reopened one needs it again before it is sent. */
    ensurePassword: async () => !isPasswordMissing(config) || showSetting(),
  };
}
