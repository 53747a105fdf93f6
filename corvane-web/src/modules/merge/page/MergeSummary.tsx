import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import type { MergeSheet } from '../sheet/mergeSheet.ts';

const maxListedRows = 8;

const Rows = styled.ul`
  max-height: 200px;
  margin: 4px 0 0;
  padding-inline-start: 20px;
  overflow-y: auto;
  overflow-wrap: anywhere;
`;

export interface EmptyFields {
  recipient: string;
  names: readonly string[];
}

/** The rows of a sheet without a value for a field that the mail uses. */
export function findEmptyFields(
  { columns, recipients }: Pick<MergeSheet, 'columns' | 'recipients'>,
  usedNames: readonly string[],
): EmptyFields[] {
  return recipients.flatMap((recipient, row) => {
    const names = usedNames.filter((name) => columns.get(name)?.[row]?.trim() === '');
    return names.length > 0 ? { recipient, names } : [];
  });
}

/** What the user should know before a merge leaves. */
export function MergeSummary({
  unknownNames,
  emptyFields,
}: {
  unknownNames: readonly string[];
  emptyFields: readonly EmptyFields[];
}) {
  const { t } = useTranslation();
  const hiddenCount = emptyFields.length - maxListedRows;
  return (
    <>
      <p>{t('mail.merge.send.confirm.content')}</p>
      {unknownNames.length > 0 && (
        <p>
          {t('mail.merge.send.unknown.fields.content', {
            names: unknownNames.join(listSeparator()),
          })}
        </p>
      )}
      {emptyFields.length > 0 && (
        <div>
          {t('mail.merge.send.empty.fields', { count: emptyFields.length })}
          <Rows>
            {emptyFields.slice(0, maxListedRows).map(({ recipient, names }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a recipient can have several rows.
              <li key={index}>{`${recipient}: ${names.join(listSeparator())}`}</li>
            ))}
            {hiddenCount > 0 && <li>{t('mail.merge.send.empty.more', { count: hiddenCount })}</li>}
          </Rows>
        </div>
      )}
    </>
  );
}
