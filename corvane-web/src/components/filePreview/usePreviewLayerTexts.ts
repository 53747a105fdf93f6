import { type PreviewLayerTexts, useObservable } from 'corvane-component';
import { observable } from 'corvane-utils';
import { useOptionalCoreSDK } from '#web/hooks/host/coreSDK.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const neverOffline = observable(false);

export function usePreviewLayerTexts(): PreviewLayerTexts {
  const { t } = useTranslation();
  const isOffline = useObservable(useOptionalCoreSDK()?.isSyncFailed ?? neverOffline);
  return {
    closeText: t('misctext.close'),
    downloadText: t('misctext.download'),
    forwardText: t('misctext.forward'),
    refreshText: t('misctext.refresh'),
    openAfterDownloadText: t('attachment.openAfterDownload'),
    saveEmlToInboxAndOpenText: t('attchment.save.eml.to.inbox'),
    previewEmlText: t('attchment.eml.preview'),
    prevText: t('misctext.prev.item'),
    nextText: t('misctext.next.item'),
    openInNewTabText: t('misctext.newtab'),
    viewAfterDownloadText: t('preview.prompt.view.after.download'),
    zoomInText: t('misctext.zoom.in'),
    zoomOutText: t('misctext.zoom.out'),
    zoomOriginalText: t('misctext.zoom.original'),
    rotateText: t('misctext.rotate'),
    printFuncLoadingText: t('misctext.mail.print.loading'),
    printActionText: t('misctext.print'),
    loadFailedText: t(isOffline ? 'errorResult.offline' : 'preview.loadFailed'),
    documentText: t('preview.title'),
  };
}
