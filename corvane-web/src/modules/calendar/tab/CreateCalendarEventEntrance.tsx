import { AddIcon } from 'corvane-component';
import { NavigationPrimaryButton } from '#web/components/index.ts';
import { useApp, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getDefaultEventTimeOn } from '../buildDefaultEventTime.ts';

export function CreateCalendarEventEntrance({ getShownDay }: { getShownDay: () => Date }) {
  const { t } = useTranslation();
  const { openComposeEvent } = useApp().calendar;
  const timeZone = useTimeZone();
  return (
    <NavigationPrimaryButton
      icon={<AddIcon size={16} />}
      onClick={() =>
        openComposeEvent?.({ eventTime: getDefaultEventTimeOn(getShownDay(), timeZone) })
      }
    >
      {t('calendar.compose.event')}
    </NavigationPrimaryButton>
  );
}
