import { MailListFilterMode } from 'corvane-interface';
import { type ComponentProps, useCallback, useMemo, useState } from 'react';
import { Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ModuleLayout, useLayoutColumnWidthSetting } from '#web/layout/index.ts';
import type { Group } from './groupHooks.ts';
import {
  Detail,
  MailListContainer,
  MailListFilterConfig,
  useHasReadingColumn,
} from './lazyParts.ts';

type OpenItem = Parameters<ComponentProps<typeof MailListContainer>['onOpenItem']>[0];

function GroupMailListEmptyTip({ mailListFilterMode }: { mailListFilterMode: MailListFilterMode }) {
  const { t } = useTranslation();
  const filterMode = t(
    mailListFilterMode === MailListFilterMode.ALL
      ? 'mail.filter.label.empty.tips.all'
      : MailListFilterConfig[mailListFilterMode].labelKey,
  );
  return <Result type="noContent" subTitle={t('group.mail.list.empty.tips', { filterMode })} />;
}

/** The mail that was sent to the group. */
export function GroupMail({ groupEmail }: Group) {
  const { t } = useTranslation();
  const { listWidth, updateListWidth } = useLayoutColumnWidthSetting();
  const hasReadingColumn = useHasReadingColumn();
  const [filterMode, setFilterMode] = useState<MailListFilterMode>(MailListFilterMode.ALL);
  const [item, setItem] = useState<OpenItem>();
  const close = useCallback(() => setItem(undefined), []);
  const query = useMemo(
    () => ({ toEmailAddrList: [groupEmail], onlyEffectiveFolder: true }),
    [groupEmail],
  );
  return (
    <ModuleLayout
      list={
        <MailListContainer
          title={t('group.page.mail')}
          query={query}
          filterMode={filterMode}
          activeItemId={item?.id}
          activeItemType={item?.type}
          activeLocateMailId={item?.locateMailId}
          emptyNode={<GroupMailListEmptyTip mailListFilterMode={filterMode} />}
          onFilterModeChange={setFilterMode}
          onOpenItem={setItem}
          onCloseItem={close}
          onMoveOn={(leftId, next) => setItem((open) => (open?.id === leftId ? next : open))}
        />
      }
      detail={(item || hasReadingColumn) && <Detail {...item} onClose={close} />}
      detailMode={hasReadingColumn ? 'column' : 'slide'}
      listWidth={listWidth}
      onListWidthChange={updateListWidth}
      onSlidePanelHide={close}
      hasOpenItem={item !== undefined}
    />
  );
}
