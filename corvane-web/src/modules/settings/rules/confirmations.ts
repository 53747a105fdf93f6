import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listFirstNames } from '#web/utils/strings.ts';

/** Resolves to whether the user has chosen `okText`. */
export function useRuleConfirmation() {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  return async (content: string, okText: string, title = t('misctext.prompt')) => {
    const { isConfirmed } = await confirm({ title, content, okText, isDestructive: true });
    return isConfirmed;
  };
}

/** For a rule without conditions that deletes permanently. Resolves to whether to save it. */
export function useConfirmDeletingAllMail() {
  const { t } = useTranslation();
  const confirm = useRuleConfirmation();
  return () =>
    confirm(
      t('setting.rules.deletesAll.content'),
      t('setting.rules.deletesAll.ok'),
      t('setting.rules.deletesAll.title'),
    );
}

/** Asks whether to delete the rules with these names. */
export function useConfirmRemoveRules() {
  const { t } = useTranslation();
  const confirm = useRuleConfirmation();
  return async (names: readonly string[]) => {
    const [name, ...others] = names;
    if (name === undefined) return { canceled: true };
    const question =
      others.length === 0
        ? t('setting.mailSetting.mailFilterRule.deleteOnePrompt', { name })
        : t('setting.mailSetting.mailFilterRule.deleteBatchPrompt', {
            names: listFirstNames(names),
          });
    return { canceled: !(await confirm(question, t('misctext.delete'))) };
  };
}
