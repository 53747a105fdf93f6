import { isEmailAddress } from 'corvane-spec';
import type { TFunction } from 'i18next';
import { listSeparator } from '#web/utils/strings.ts';

/** Names each text that is no email address. Returns undefined if all are. */
export function describeNonAddresses(t: TFunction, texts: readonly string[]): string | undefined {
  const mistakes = texts
    .filter((text) => !isEmailAddress(text))
    .map((text) => t('people.select.notAnAddress', { text }));
  return mistakes.length > 0 ? mistakes.join(listSeparator()) : undefined;
}
