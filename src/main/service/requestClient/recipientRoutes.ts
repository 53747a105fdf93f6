import { NumericBoolean } from 'corvane-interface';
import type { CompletionProfile, RequestClient } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import { emailKey, foldText, toPerson } from 'corvane-spec';
import { isMailFetchNetworkFailure } from '../mailCache/index.ts';
import type { LocalMail } from './localMail.ts';

/** Who appears in none of these mails has not been in touch for a while. */
const searchedMails = 300;
const mostSuggestions = 20;

/** Suggests recipients from the cached mail while the service is out of reach. */
export function createRecipientRoutes(
  requestFromService: RequestClient['request'],
  { localMailSearch, isOnline }: LocalMail,
): Partial<RequestRoutes> {
  async function findCorrespondents(keyword: string) {
    const found = await localMailSearch.search({
      query: { chatEmails: [keyword], effectiveFolderOnly: true },
      offset: 0,
      limit: searchedMails,
    });
    return found.applyOnOk(({ mails }) => {
      const wanted = foldText(keyword);
      const people = mails
        .flatMap(({ from, to = [], cc = [] }) => [from, ...to, ...cc])
        // The service leaves out an address that it can't read.
        .filter(({ address }) => address)
        .map(({ alias, address }) => toPerson({ name: alias, email: address }))
        .filter(({ name, email }) => foldText(`${name} ${email}`).includes(wanted));
      // The newest mail comes first, so it decides the name, and the order of equally frequent ones.
      const byAddress = Map.groupBy(people, ({ email }) => emailKey(email));
      const dataList = [...byAddress.values()]
        .toSorted((a, b) => b.length - a.length)
        .flatMap(([person]): CompletionProfile[] => {
          if (!person) return [];
          const displayed = { displayEmail: person.email, displayName: person.name };
          return [{ sourceType: 'RECOMMEND_CONTACT', ...person, ...displayed }];
        });
      return {
        dataList: dataList.slice(0, mostSuggestions),
        hasMore: dataList.length > mostSuggestions,
      };
    });
  }

  return {
    async RecipientSearchRecipients(parameters) {
      const { keyword, accountOnly } = parameters;
      const response = isOnline()
        ? await requestFromService('RecipientSearchRecipients', parameters)
        : undefined;
      if (response && (response.isOk() || !isMailFetchNetworkFailure(response.value))) {
        return response;
      }
      // Mail doesn't tell who is a colleague.
      const canSuggest = localMailSearch.canSearch() && accountOnly !== NumericBoolean.True;
      const cached = canSuggest ? await findCorrespondents(keyword) : undefined;
      if (cached?.isOk()) return cached;
      return response ?? requestFromService('RecipientSearchRecipients', parameters);
    },
  };
}
