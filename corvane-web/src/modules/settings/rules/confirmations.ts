import type { ParseKeys } from 'i18next';
import { designSpecConfirmProps } from '#web/components/index.ts';
import { useGlobalModal } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Resolves to whether the user has chosen OK. */
export function useRuleConfirmation() {
  const { t } = useTranslation();
  const modal = useGlobalModal();
  return (contentKey: ParseKeys) =>
    new Promise<boolean>((resolve) => {
      modal.confirm({
        ...designSpecConfirmProps,
        icon: null,
        title: t('misctext.prompt'),
        content: t(contentKey),
        okText: t('misctext.ok'),
        okButtonProps: { danger: true },
        cancelText: t('misctext.cancel'),
        onOk: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
}

export function useConfirmRemoveRules() {
  const confirm = useRuleConfirmation();
  return async ({ ruleCount }: { ruleCount: number }) => {
    if (ruleCount === 0) return { canceled: true };
    const prompt = ruleCount === 1 ? 'deleteOnePrompt' : 'deleteBatchPrompt';
    return { canceled: !(await confirm(`setting.mailSetting.mailFilterRule.${prompt}`)) };
  };
}
