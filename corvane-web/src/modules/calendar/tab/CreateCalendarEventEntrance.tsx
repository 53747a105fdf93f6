import { AddIcon } from 'corvane-component';
import { NavigationPrimaryButton } from '#web/components/index.ts';
import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export function CreateCalendarEventEntrance() {
  const { t } = useTranslation();
  const { openComposeEvent } = useApp().calendar;
  return (
    <NavigationPrimaryButton icon={<AddIcon size={16} />} onClick={() => openComposeEvent?.()}>
      {t('calendar.compose.event')}
    </NavigationPrimaryButton>
  );
}
