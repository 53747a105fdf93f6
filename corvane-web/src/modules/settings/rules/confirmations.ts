import type { ParseKeys } from 'i18next';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useConfirmDialog } from '../frame/index.ts';

/** Resolves to whether the user has chosen OK. */
export function useRuleConfirmation() {
  const { t } = useTranslation();
  const confirm = useConfirmDialog();
  return (contentKey: ParseKeys) =>
    new Promise<boolean>((resolve) => {
      confirm({
        icon: null,
        content: t(contentKey),
        okButtonProps: { danger: true },
        onOk: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
}

/** For a rule without conditions that deletes permanently. Resolves to whether to save it. */
export function useConfirmDeletingAllMail() {
  const { t } = useTranslation();
  const confirm = useConfirmDialog();
  return () =>
    new Promise<boolean>((resolve) => {
      confirm({
        title: t('setting.rules.deletesAll.title'),
        content: t('setting.rules.deletesAll.content'),
        okText: t('setting.rules.deletesAll.ok'),
        okButtonProps: { danger: true },
        focusable: { autoFocusButton: 'cancel' },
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
