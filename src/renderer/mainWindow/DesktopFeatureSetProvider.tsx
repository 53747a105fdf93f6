import { type ReactNode, use, useMemo } from 'react';
import { customConfiguration } from '#common/customConfig/index.ts';
import { type FeatureSet, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { WebMailFeatureSetProvider } from '#web/modules/shell/index.ts';
import { replacePallDocImageSrcAfterPaste } from '#web/service/pallDocImages/index.ts';
import { norvo } from '../norvo.ts';
import { enableMailSessionModeForQuery } from './enableMailSessionModeForQuery.ts';
import { PstMailboxesContext } from './pst/createPstMailboxes.ts';
import { useDesktopSettingsFeatures } from './settings/useDesktopSettingsFeatures.ts';

/** Provides the current account's feature set, with the switches that the desktop decides itself. */
export function DesktopFeatureSetProvider({ children }: { children: ReactNode }) {
  const { uiFeatures } = useCoreSDK();
  const { t } = useTranslation();
  const settingsFeatures = useDesktopSettingsFeatures();
  const pstMailboxes = use(PstMailboxesContext);
  const hostFeatures = useMemo(
    (): Partial<FeatureSet> => ({
      ...settingsFeatures,
      pstMailboxes,
      moduleLayoutMode: 'v1',
      e2eeMail: uiFeatures.e2eeMail,
      feedbackMailSubject: t('feedback.mail.subject'),
      enableWebMailNewFeatureIntroduction: true,
      enableImportantMailInfo: true,
      enableMailListRowLayout: true,
      enableMailListPagination: true,
      enableLoadSessionOpenApi: true,
      enableShare: true,
      showMailTracking: true,
      enableMailTemplate: true,
      enablePublicTemplateEntrance: true,
      enableGroupedMailList: true,
      mailListActionBarV2: true,
      enableV2MailAvatarComponent: true,
      enableSendConfidentialMailWithPassword:
        !customConfiguration.features.disableSendConfidentialMail,
      featureEnableSessionModeForQuery: enableMailSessionModeForQuery,
      editorClipboard: norvo.editorClipboard,
      replaceEditorImageSrcAfterPaste: (src) => replacePallDocImageSrcAfterPaste(src) || undefined,
    }),
    [settingsFeatures, pstMailboxes, uiFeatures, t],
  );
  return (
    <WebMailFeatureSetProvider hostFeatures={hostFeatures}>{children}</WebMailFeatureSetProvider>
  );
}
