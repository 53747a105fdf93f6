import { lazy, Suspense, useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCalendarFolder } from '../folders/useCalendarFolder.ts';

const SharePanel = lazy(async () => ({
  default: (await import('./CalendarFolderSharePanelV2.tsx')).CalendarFolderSharePanelV2,
}));

export function useCalendarFolderSharePanel() {
  const { t } = useTranslation();
  const [openId, setOpenId] = useState<string>();
  const folder = useCalendarFolder().value.folders?.find(({ id }) => id === openId);
  const close = () => setOpenId(undefined);
  return {
    showSharePanel: ({ folderId }: { folderId: string }) => setOpenId(folderId),
    contextHolder: folder && (
      <CorVaneModal
        open
        destroyOnClose
        hideFooter
        size="M"
        titleOption={{ title: t('calendar.folder.share.modal.title'), closable: true }}
        contentOption={{ flexBasis: '500px' }}
        contentStyle={{ display: 'flex', flexDirection: 'column' }}
        onCancel={close}
      >
        <Suspense>
          <SharePanel folder={folder} onClose={close} />
        </Suspense>
      </CorVaneModal>
    ),
  };
}
