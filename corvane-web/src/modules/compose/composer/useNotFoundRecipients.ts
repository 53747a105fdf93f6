import { emailKey, isValidRecipientAddress } from 'corvane-spec';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';
import { useLazyBatchResolver } from '../recipients/useLazyBatchResolver.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { getAllRecipients, type RecipientLists } from './sendChecks.ts';

/** Returns a test for addresses of the user's own domain that the directory doesn't know. */
export function useNotFoundRecipients(composer: Composer, recipients: RecipientLists) {
  const { peopleSDK } = useCoreSDK();
  const ownDomain = `@${useUserSetting('email')?.split('@').at(-1)}`.toLowerCase();
  const lookUp = useLazyBatchResolver({
    scope: composer,
    keys: getAllRecipients(recipients)
      .map(({ email }) => emailKey(email))
      .filter((email) => email.endsWith(ownDomain)),
    async resolve(emails) {
      const details = await peopleSDK.getPeopleDetailByEmails(
        emails.filter(isValidRecipientAddress),
      );
      // An empty map after a failure keeps these addresses from being requested again.
      const notFound = details.isOk()
        ? details.value.filter(({ type }) => type === 'NOT_FOUND')
        : [];
      return new Map(notFound.map(({ email }) => [emailKey(email), true]));
    },
  });
  return (email: string) => lookUp(emailKey(email)) === true;
}
