import { lazy, Suspense, useState } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { createHostAction } from '../createHostAction.ts';

const ImportantMailRuleModal = lazy(async () => ({
  default: (await import('./ImportantMailRuleModal.tsx')).ImportantMailRuleModal,
}));

/** Opens the settings for what counts as important mail. Render `ctxHolder` once. */
export function useImportantMailRulesAction() {
  const { t } = useTranslation();
  const { enableImportantMailInfo } = useFeatureSet();
  const [isOpen, setIsOpen] = useState(false);
  return {
    ...createHostAction(
      t('mail.importantMailRules'),
      enableImportantMailInfo && (() => setIsOpen(true)),
    ),
    ctxHolder: isOpen && (
      <Suspense>
        <ImportantMailRuleModal onClose={() => setIsOpen(false)} />
      </Suspense>
    ),
  };
}
