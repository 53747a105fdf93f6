import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listFirstNames } from '#web/utils/strings.ts';
import { useSettingsFeedback } from '../frame/index.ts';

/** For a rule without conditions that deletes permanently. Resolves to whether to save it. */
export function useConfirmDeletingAllMail() {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  return async () => {
    const { isConfirmed } = await confirm({
      title: t('setting.rules.deletesAll.title'),
      content: t('setting.rules.deletesAll.content'),
      okText: t('setting.rules.deletesAll.ok'),
      isDestructive: true,
    });
    return isConfirmed;
  };
}

/** Asks whether to delete the rules with these names. */
export function useConfirmRemoveRules() {
  const { t } = useTranslation();
  const { confirm } = useSettingsFeedback();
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
