import type { TFunction } from 'i18next';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useDisplayNames } from '../../shared/useDisplayNames.ts';
import type { RowPerson } from './rowDisplay.tsx';

/** "A", "A and B", "A, B and C". */
function joinNames(names: readonly string[], t: TFunction): string {
  if (names.length < 2) return names[0] ?? '';
  const connector = t('common.connect.comma', { left: '', right: '' });
  const left = names.slice(0, -1).join(connector);
  return t('common.connect.last', { left, right: names.at(-1) });
}

/** One display text for several participants, each named once. Who has neither name nor address is left out. */
export function useSyntheticName({
  displayInfos,
  skipRequestServerDisplayName,
}: {
  displayInfos: readonly RowPerson[];
  skipRequestServerDisplayName: boolean;
}): string {
  const { t } = useTranslation();
  const people = new Map<string, string>();
  for (const { displayEmail, displayName } of displayInfos) {
    if (!people.has(displayEmail)) people.set(displayEmail, displayName);
  }
  const { emailsWithName } = useDisplayNames({
    emailsWithDefaultName: Object.fromEntries(people),
    skip: skipRequestServerDisplayName,
  });
  const names = [...people].map(([email, name]) => emailsWithName[email]?.name || name || email);
  return joinNames(names.filter(Boolean), t);
}
