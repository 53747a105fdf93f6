import { loadRecipientInput } from '#web/modules/compose/index.ts';
import { loadMailListViews } from '#web/modules/mail/index.ts';

/** Only lazily loaded modules may import this one, since it waits for chunks. */
export const [
  { Detail, MailListContainer, MailListFilterConfig, useHasReadingColumn },
  { useRecipientInput },
] = await Promise.all([loadMailListViews(), loadRecipientInput()]);
