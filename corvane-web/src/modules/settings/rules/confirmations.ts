import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useConfirmDialog } from '../frame/index.ts';

/** Resolves to whether the user has chosen `okText`. */
export function useRuleConfirmation() {
  const confirm = useConfirmDialog();
  return (content: string, okText: string) =>
    new Promise<boolean>((resolve) => {
      confirm({
        icon: null,
        content,
        okText,
        okButtonProps: { danger: true },
        focusable: { autoFocusButton: 'cancel' },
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

/** Asks whether to delete the rules with these names. */
export function useConfirmRemoveRules() {
  const { t } = useTranslation();
  const confirm = useRuleConfirmation();
  return async ([name, ...others]: readonly string[]) => {
    if (name === undefined) return { canceled: true };
    const question =
      others.length === 0
        ? t('setting.mailSetting.mailFilterRule.deleteOnePrompt', { name })
        : t('setting.mailSetting.mailFilterRule.deleteBatchPrompt');
    return { canceled: !(await confirm(question, t('misctext.delete'))) };
  };
}
