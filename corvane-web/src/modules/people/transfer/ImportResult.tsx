/*
 * Shows how an import task stands, and renders again as its reactive value changes. The checks run
 * from an error through waiting and an empty file to the progress, so each later branch can rely
 * on the earlier ones having been ruled out. Contacts that failed are listed below the counts.
 */
import { useReactiveValue } from 'corvane-component';
import type { ContactImportTaskReactiveModel } from 'corvane-core-sdk';
import type { FailedContactImport } from 'corvane-request-routes';
import { ErrorMessage, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleTable } from '../tab/PeopleTable.tsx';
import { Hint } from '../tab/paneParts.tsx';
import { getImportFailureKey, getImportProgress } from './importProgress.ts';

/**
 * Each entry holds a field of the failed item, the translation key of its title and the column
 * width. `as const` keeps the field names literal, so that `item[key]` is type-checked.
 */
const failColumns = [
  ['name', 'people.contact.import.result.name', '20%'],
  ['email', 'people.contact.import.result.email', '40%'],
  ['message', 'people.contact.import.result.reason', '40%'],
] as const;

function FailTable({ dataList }: { dataList: readonly FailedContactImport[] }) {
  const { t } = useTranslation();
  return (
    <PeopleTable
      rows={dataList}
      columns={failColumns.map(([key, title, width]) => ({
        key,
        title: t(title),
        width,
        render: (item: FailedContactImport) => item[key],
      }))}
    />
  );
}

export function ImportResult({ task }: { task: ContactImportTaskReactiveModel }) {
  const { t } = useTranslation();
  const { value, isComplete } = useReactiveValue(task);
  // Comes before the phase check, because a task can fail while its phase is still `Operating` and
  // would then show progress instead of the error.
  if (value.error) {
    const { code, traceId, message } = value.error;
    // `||` also replaces an empty message.
    const text = message || t(getImportFailureKey(value));
    return (
      <div role="alert">
        <h3>
          <ErrorMessage code={code} traceId={traceId} message={text} t={t} />
        </h3>
      </div>
    );
  }
  if (value.taskResult.phase !== 'Operating') return <SpinLoading style={{ height: 80 }} />;
  // A total of 0 means an empty file only at the end; while the task runs it falls through and
  // shows 0 percent.
  if (value.total === 0 && isComplete) return <h3>{t('people.contact.import.empty')}</h3>;

  const { percent, successCount, failedItems } = getImportProgress(value, isComplete);
  const counts = { successCount, failCount: failedItems.length };
  return (
    <>
      <div role="status">
        <h3>{t('people.contact.import.result.progress', { percent })}</h3>
        <Hint>{t('people.contact.import.result.progress.tips', counts)}</Hint>
        {value.isIncomplete && <Hint>{t('people.contact.import.result.incomplete')}</Hint>}
      </div>
      {failedItems.length > 0 && <FailTable dataList={failedItems} />}
    </>
  );
}
