import { MessageContentWithAction, useObservable } from 'corvane-component';
import { useEffect } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type TabController, useTabs } from '#web/service/tabs/index.ts';
import { latestReopenedWork } from '../tabs/reopenUnsavedWork.ts';
import { getTabDefinition } from '../tabs/webmailTabs.ts';

const toastKey = 'reopened-work';

/**
 * Offers what its user was writing when the application ended. It has a tab of its own, which may not
 * take the place of what somebody is doing by now.
 */
export function useReopenedWorkNotice(tabController: TabController): void {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { tabInfos, focusedTabKey } = useTabs(tabController);
  const work = useObservable(latestReopenedWork);
  const moduleType = work && tabInfos.find(({ key }) => key === work.tab.key)?.moduleType;
  const isSeen = work?.tab.key === focusedTabKey;

  useEffect(() => {
    if (!work) return;
    if (!moduleType || isSeen) return latestReopenedWork.setValue(undefined);
    const name = work.subject.trim() || t(getTabDefinition(moduleType).titleKey);
    const content = (
      <MessageContentWithAction
        content={t('shell.reopened', { name })}
        action={{ title: t('misctext.show'), onClick: () => work.tab.focus() }}
      />
    );
    void message.warning({ key: toastKey, content });
    return () => message.destroy(toastKey);
  }, [work, moduleType, isSeen, message, t]);
}
