import type { ContactImportParams, ContactImportValue } from 'corvane-core-sdk';
import { useCoreSDK, useIsOpen, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getImportFailureKey, getImportProgress } from './importProgress.ts';

/**
 * Returns a function that starts an import. An import goes on when its page is left, and a toast then tells
 * how it has ended. Until then, the host asks before it quits.
 */
export function useStartImport() {
  const { t } = useTranslation();
  const { accountId, peopleSDK } = useCoreSDK();
  const { markUnfinishedWork, message } = useUserAgent();
  const showError = useShowError();
  const isPageOpen = useIsOpen();

  function tellEnd(value: ContactImportValue) {
    if (value.error) return showError(value.error, getImportFailureKey(value));
    if (value.total === 0) return void message.warning(t('people.contact.import.empty'));
    const { successCount, failedItems } = getImportProgress(value, true);
    const failCount = failedItems.length;
    const summary = t('people.contact.import.result.progress.tips', { successCount, failCount });
    void message[failCount > 0 ? 'warning' : 'success'](summary);
    if (value.isIncomplete) void message.warning(t('people.contact.import.result.incomplete'));
  }

  return (params: ContactImportParams) => {
    const task = peopleSDK.importContacts(params);
    const release = markUnfinishedWork?.({
      accountId,
      text: t('people.contact.import.running'),
      interruptedText: t('people.contact.import.closed'),
    });
    task.onComplete(() => {
      release?.();
      if (!isPageOpen()) tellEnd(task.value);
    });
    return task;
  };
}
