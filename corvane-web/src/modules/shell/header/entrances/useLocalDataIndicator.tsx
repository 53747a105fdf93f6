import { FolderLOutlinedIcon } from 'corvane-component';
import { useEffect, useState } from 'react';
import { Popover } from '#web/components/index.ts';
import { useAccountManagement, useAllCoreSdks, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useLocalDraftListModal } from '#web/modules/compose/index.ts';
import type { FunctionalItem } from '../HeaderFunctionalItem.tsx';

/** Whether any account's mails or events exist only on this computer; undefined until that is known. */
export function useHasUnsavedLocalData(): boolean | undefined {
  const sdks = useAllCoreSdks();
  const email = useUserSetting('email');
  const [hasData, setHasData] = useState<boolean>();
  const { lockedDrafts } = useAccountManagement();

  useEffect(() => {
    if (!email) return;
    let unsubscribes: (() => void)[] = [];
    // The account's draft storage is attached after the first render.
    const timer = setTimeout(() => {
      const lists = sdks.flatMap(({ mailSDK, calendarSDK }) => [
        mailSDK.getLocalDraftListReactiveModel(),
        calendarSDK.getLocalEventListRM(),
      ]);
      const update = () =>
        setHasData(
          lists.some(({ value }) => value.isLoading)
            ? undefined
            : lists.some(({ value }) => value.drafts.length > 0),
        );
      unsubscribes = lists.map((list) => list.onUpdate(update));
      update();
    }, 1);
    return () => {
      clearTimeout(timer);
      for (const unsubscribe of unsubscribes) unsubscribe();
      setHasData(undefined);
    };
  }, [sdks, email]);

  return lockedDrafts.length > 0 || hasData;
}

/** Its prompt shows only for drafts that were there at the start, and only once. */
export function useLocalDataIndicator(): FunctionalItem | undefined {
  const { t } = useTranslation();
  const hasData = useHasUnsavedLocalData();
  const { show, ctxHolder } = useLocalDraftListModal();
  const [isPromptOpen, setIsPromptOpen] = useState(true);
  if (hasData === false && isPromptOpen) setIsPromptOpen(false);
  if (!hasData) return undefined;

  return {
    key: 'localDataIndicator',
    icon: <FolderLOutlinedIcon size={16} />,
    title: t('offline.data'),
    onClick: show,
    ctxHolder,
    wrapper: (entrance) => (
      <Popover
        trigger="click"
        placement="bottomRight"
        arrow={{ pointAtCenter: true }}
        // It lies over the tabs, which a click must reach.
        styles={{ root: { pointerEvents: 'none' } }}
        content={t('mail.draft.indicator.prompt')}
        open={isPromptOpen}
        onOpenChange={(open) => !open && setIsPromptOpen(false)}
      >
        {entrance}
      </Popover>
    ),
  };
}
