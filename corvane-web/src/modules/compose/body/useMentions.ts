import {
  emailKey,
  foldText,
  isValidRecipientAddress,
  mailBoxToPerson,
  participantToPerson,
  personToMailBox,
} from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listNames } from '#web/utils/index.ts';
import { getAllRecipients } from '../composer/sendChecks.ts';
import { putWordStartsFirst } from '../recipients/suggestions/suggestionQueries.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/** Returns a search for people to mention, which offers those whom `listKnown` names first. */
export function useMentionSearch(listKnown: () => MailBoxDisplayItem[]) {
  const { peopleSDK } = useCoreSDK();

  async function searchContacts(keyword: string): Promise<MailBoxDisplayItem[]> {
    const found = await peopleSDK.getContactsByKeyword({ keyword });
    return (found.isOk() ? found.value.result : []).map(participantToPerson).map(personToMailBox);
  }

  return async (query: string): Promise<MailBoxDisplayItem[]> => {
    const matching = listKnown().filter(({ addr, name }) =>
      foldText(`${name} ${addr.split('@', 1)}`).includes(foldText(query)),
    );
    const people = [...matching, ...(query ? await searchContacts(query) : [])];
    const unique = new Map(people.map((person) => [emailKey(person.addr), person]));
    const valid = [...unique.values()].filter(({ addr }) => isValidRecipientAddress(addr));
    return putWordStartsFirst(valid, query, mailBoxToPerson).slice(0, 20);
  };
}

/**
 * Offers the mail's recipients first, and makes a recipient of everyone who is mentioned. A toast says
 * so, as the user is in the middle of a sentence.
 */
export function useMentions(composer: Composer) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const listRecipients = (): MailBoxDisplayItem[] =>
    getAllRecipients(composer.value.mailData).map(personToMailBox);

  return {
    searchPeople: useMentionSearch(listRecipients),

    onMentionSelect(people: MailBoxDisplayItem[]): void {
      // A mail merge goes to the recipients of its sheet, and nobody would see another one.
      if (composer.getMailMergeFileId() !== undefined) return;
      const known = new Set(listRecipients().map(({ addr }) => emailKey(addr)));
      const added = people.filter(({ addr }) => !known.has(emailKey(addr))).map(mailBoxToPerson);
      if (added.length === 0) return;
      const { separatedSend, toRecipients, bccRecipients } = composer.value.mailData;
      if (separatedSend) composer.setBcc([...bccRecipients, ...added]);
      else composer.setTo([...toRecipients, ...added]);
      void message.info(t('compose.mention.added', { names: listNames(added) }));
    },
  };
}
