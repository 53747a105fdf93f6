import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { createHostAction } from '../createHostAction.ts';

const ImportantMailRuleModal = lazy(async () => ({
  default: (await import('./ImportantMailRuleModal.tsx')).ImportantMailRuleModal,
}));

const AwaitedModal = ({ onFinish }: { onFinish: () => void }) => (
  <ImportantMailRuleModal onClose={onFinish} />
);

/** Opens the settings for what counts as important mail. Render `ctxHolder` once. */
export function useImportantMailRulesAction() {
  const { t } = useTranslation();
  const { enableImportantMailInfo } = useFeatureSet();
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  return {
    ...createHostAction(t('mail.importantMailRules'), enableImportantMailInfo && (() => show({}))),
    ctxHolder,
  };
}
