import { useEffect } from 'react';
import { useCurrentTab } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { type TabViewProps, useTabRemoveListener } from '#web/service/tabs/index.ts';
import {
  type ComposeEventTabProps,
  composeCalendarEventTabConfig,
} from '../composeEventTabConfig.ts';
import { EventEditorLayout } from './EventEditorLayout.tsx';
import { isHeldByPopup } from './eventPopups.ts';
import { useEventEditor } from './useEventEditor.ts';

export function ComposeEventTab({
  tabProps: { composeEventRM },
}: TabViewProps<ComposeEventTabProps>) {
  const { t } = useTranslation();
  const { close } = useCurrentTab();
  const editor = useEventEditor({
    composeEventRM,
    onComposeEventFinish: () => close({ force: true }),
  });
  const { eventData, isNew } = editor.value;
  const defaultTitle = t(isNew ? 'calendar.compose.event' : 'calendar.action.edit.event');
  useTabTitle({ iconType: 'calendar', text: eventData.subject.trim() || defaultTitle });

  useTabRemoveListener(({ tryPrevent }) => {
    if (!editor.hasUnsavedChanges()) return;
    tryPrevent(async ({ focus, forceRemove }) => {
      focus();
      if (await editor.requestClose()) forceRemove();
    });
  });

  useEffect(
    () => () => {
      // The view also unmounts while its tab stays, for example when its account reconnects.
      const isOpen = composeCalendarEventTabConfig.findTabByProps(
        (props) => props.composeEventRM === composeEventRM,
      );
      if (!isOpen && !isHeldByPopup(composeEventRM)) composeEventRM.dispose();
    },
    [composeEventRM],
  );

  return <EventEditorLayout editor={editor} />;
}
