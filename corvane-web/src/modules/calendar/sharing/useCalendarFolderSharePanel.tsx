import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy, Suspense } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { UnsavedEditsContext, useUnsavedEdits } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCalendarFolder } from '../folders/useCalendarFolder.ts';

const SharePanel = lazy(async () => ({
  default: (await import('./CalendarFolderSharePanelV2.tsx')).CalendarFolderSharePanelV2,
}));

function ShareModal({ folderId, onFinish }: { folderId: string; onFinish: () => void }) {
  const { t } = useTranslation();
  const folder = useCalendarFolder().value.folders?.find(({ id }) => id === folderId);
  const edits = useUnsavedEdits();
  if (!folder) return null;
  const close = () => void edits.confirmLeave(onFinish);
  return (
    <CorVaneModal
      open
      hideFooter
      size="M"
      titleOption={{ title: t('calendar.folder.share.modal.title'), closable: true }}
      contentOption={{ flexBasis: '500px' }}
      contentStyle={{ display: 'flex', flexDirection: 'column' }}
      onCancel={close}
    >
      <Suspense>
        <UnsavedEditsContext value={edits}>
          <SharePanel folder={folder} onSaved={onFinish} onCancel={close} />
        </UnsavedEditsContext>
      </Suspense>
    </CorVaneModal>
  );
}

export function useCalendarFolderSharePanel() {
  const { show, ctxHolder } = useComponentToImperativeAPI(ShareModal);
  return { showSharePanel: show, contextHolder: ctxHolder };
}
