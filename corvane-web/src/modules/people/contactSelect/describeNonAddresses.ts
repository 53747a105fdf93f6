import { isEmailAddress } from 'corvane-spec';
import type { TFunction } from 'i18next';
import { listFirst } from '#web/utils/strings.ts';

/** Names the first texts that are no email addresses. Returns undefined if all are. */
export function describeNonAddresses(t: TFunction, texts: readonly string[]): string | undefined {
  const mistakes = texts
    .filter((text) => !isEmailAddress(text))
    .map((text) => t('people.select.notAnAddress', { text }));
  return mistakes.length > 0 ? listFirst(mistakes) : undefined;
}
