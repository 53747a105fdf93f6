import { useCoreSDK, useReportOutcome } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorFontStyle } from '#web/modules/editor/index.ts';

/** Returns a function that makes a font the one that new mails start with. */
export function useSaveDefaultFont() {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const reportOutcome = useReportOutcome();
  return async (editorFont: EditorFontStyle) => {
    const saved = await globalConfigSDK.updateUserSettingAsync({ editorFont });
    reportOutcome(saved, {
      successText: t('compose.defaultFont.saved'),
      failureKey: 'setting.failedToSaveMsg',
    });
  };
}
