/*
 * Fills the reading pane with an icon and a translated hint when there is no mail to show.
 */
import { ReadEmailLOutlinedIcon } from 'corvane-component';
import { NothingSelected } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** The reading pane while nothing is open. */
export function NoMail() {
  const { t } = useTranslation();
  return (
    <NothingSelected icon={<ReadEmailLOutlinedIcon size={32} />}>
      {t('mail.frame.noMail')}
    </NothingSelected>
  );
}
