import { AddIcon } from 'corvane-component';
import { NavigationPrimaryButton } from '#web/components/index.ts';
import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getDefaultEventTimeOn } from '../buildDefaultEventTime.ts';

export function CreateCalendarEventEntrance({ getShownDay }: { getShownDay: () => Date }) {
  const { t } = useTranslation();
  const { openComposeEvent } = useApp().calendar;
  return (
    <NavigationPrimaryButton
      icon={<AddIcon size={16} />}
      onClick={() => openComposeEvent?.({ eventTime: getDefaultEventTimeOn(getShownDay()) })}
    >
      {t('calendar.compose.event')}
    </NavigationPrimaryButton>
  );
}
