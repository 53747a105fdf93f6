import { useCallback } from 'react';
import { useApp, useLateOpening } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useConfirmEncryptedPrint } from '#web/modules/mail/index.ts';
import type { MailComposer } from '../composer/useMailComposer.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { focusComposeWindow } from '../tabs/mailMergeTab.ts';

/** Returns a function that saves the mail and prints the draft, or undefined if nothing can print. */
export function usePrintDraft(
  composer: Composer,
  mail: MailComposer,
  writeFieldsAndBody: () => Promise<void>,
) {
  const { t } = useTranslation();
  const { printMail } = useApp().mail;
  const confirmEncryptedPrint = useConfirmEncryptedPrint();
  const showView = useCallback(() => focusComposeWindow(composer), [composer]);
  const startOpening = useLateOpening({ showView });
  if (!printMail) return undefined;

  return async () => {
    const { endToEndEncrypted, subject } = composer.value.mailData;
    if (endToEndEncrypted && !(await confirmEncryptedPrint())) return;
    const openWhenAwaited = startOpening();
    await writeFieldsAndBody();
    const { draftMailId: mailId } = await mail.saveDraftForPrint();
    if (!mailId) return;
    openWhenAwaited({
      name: subject.trim() || t('misctext.subject.none'),
      actionTitle: t('misctext.mail.print'),
      id: 'print',
      open: () => void printMail({ mailId }),
    });
  };
}
