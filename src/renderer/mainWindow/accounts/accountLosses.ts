import { getBackupTitle } from 'corvane-core-sdk';
import { isSameEmail } from 'corvane-spec';
import type { TFunction } from 'i18next';
import { callBridge } from '#common/bridge/callBridge.ts';
import { isActiveMailExportTask } from '#common/bridge/mailExport.ts';
import type { DesktopAccountInfo } from '#web/hooks/index.ts';
import { joinSentences, listFirstNames } from '#web/utils/strings.ts';
import { norvo } from '../../norvo.ts';
import type { MainWindowRuntime } from '../createMainWindowRuntime.ts';
import { sharesBackups } from '../drafts/mainEmails.ts';
import { describeUnfinishedWork } from '../userAgent/unfinishedWork.ts';

async function isExporting(accountId: string): Promise<boolean> {
  const tasks = await callBridge(norvo.mailExport.getExportTasks({}));
  return (
    tasks.isOk() &&
    tasks.value.some(
      (task) => isActiveMailExportTask(task) && isSameEmail(task.accountEmail, accountId),
    )
  );
}

/** Says what stops halfway when an account ends; empty if nothing does. */
export async function describeRunningWork(accountId: string, t: TFunction): Promise<string> {
  const isExported = await isExporting(accountId);
  return joinSentences(describeUnfinishedWork(accountId), isExported && t('mail.account.running'));
}

/** Whether nobody else here has the drafts that the account has only on this computer. */
export function ownsDrafts(
  accountId: string,
  { desktopAccountDirectory }: MainWindowRuntime,
): boolean {
  const { accounts = [] } = desktopAccountDirectory.snapshot.getValue();
  const accountIds = accounts.map((account) => account.accountId);
  return !sharesBackups(accountId, accountIds);
}

/** Says which drafts are deleted with an account; empty if there are none. */
export async function describeDeletedDrafts(
  account: DesktopAccountInfo,
  runtime: MainWindowRuntime,
  t: TFunction,
): Promise<string> {
  if (!ownsDrafts(account.accountId, runtime)) return '';
  const { mails, events } = await runtime.lockedDrafts.read(account);
  const titles = [
    ...mails.map(({ sendMailData }) => sendMailData.subject),
    ...events.map(getBackupTitle),
  ].map((title) => title || t('misctext.subject.none'));
  if (titles.length === 0) return '';
  return t('mail.account.remove.drafts', { subjects: listFirstNames(titles) });
}
