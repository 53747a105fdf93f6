import { useFeatureSet } from '#web/hooks/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import type { AttachmentMenuEntry } from './ComposeAttachmentEntry.tsx';

/** The attachment menu's entries for files of the extensions' own applications. */
export function useExternalAttachmentEntries(composer: Composer): AttachmentMenuEntry[] {
  const { externalAttachmentApi = [] } = useFeatureSet();
  return externalAttachmentApi.flatMap(({ appId, getAddEntranceInfo, select }) => {
    if (!getAddEntranceInfo || !select) return [];
    const { label, icon } = getAddEntranceInfo();
    return {
      key: `external-${appId}`,
      label: (
        <span style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
          {icon}
          {label}
        </span>
      ),
      onClick: async () => composer.appendExternalAttachments(await select()),
    };
  });
}
