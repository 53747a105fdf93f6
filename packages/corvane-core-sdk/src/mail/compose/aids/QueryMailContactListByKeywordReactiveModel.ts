/*
 * Looks up correspondents for a keyword and holds them as a flat contact list that starts out
 * empty. The service answers with entries of one or more contacts: an ordinary entry contributes
 * its contacts one by one, while one marked `multiple` is folded into a single suggestion.
 */
import type { NumericBoolean } from 'corvane-interface';
import type { IUserProfile } from 'corvane-request-routes';
import { QueryReactiveModel } from '../../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';

type Contact = IUserProfile & { encDisplayEmail?: string };
type AddressField = 'email' | 'displayEmail' | 'encDisplayEmail';

/** A suggestion that stands for several email addresses has an array in each address field. */
export type SuggestedContact =
  Contact | (Omit<Contact, AddressField> & Record<AddressField, string[]>);

export interface MailContactQuery {
  keyword: string;
  /** Also look at the correspondence of the user's aliases. */
  includeAliasData?: NumericBoolean;
}

/** The correspondents that match one keyword. */
export class QueryMailContactListByKeywordReactiveModel extends QueryReactiveModel<{
  contactList: SuggestedContact[];
}> {
  constructor({ requestClient }: Pick<SdkDeps, 'requestClient'>, query: MailContactQuery) {
    super({
      empty: { contactList: [] },
      async fetch() {
        const response = await requestClient.request('NavigateSearchSuggestion', query);
        // Absent lists default to empty, so an answer without `dataList`, or an entry without
        // `rcpList`, adds no suggestion instead of throwing.
        return response.applyOnOk(({ dataList = [] }) => ({
          contactList: dataList.flatMap<SuggestedContact>(({ rcpList = [], multiple }) =>
            multiple ? mergeContacts(rcpList) : rcpList,
          ),
        }));
      },
    });
  }
}

/**
 * The name and other fields come from the first contact; slicing instead of indexing makes an
 * empty entry yield no suggestion. The three address arrays stay parallel, so a missing
 * `encDisplayEmail` becomes '' to hold its position.
 */
function mergeContacts(contacts: Contact[]): SuggestedContact[] {
  return contacts.slice(0, 1).map((first) => ({
    ...first,
    email: contacts.map(({ email }) => email),
    displayEmail: contacts.map(({ displayEmail }) => displayEmail),
    encDisplayEmail: contacts.map(({ encDisplayEmail = '' }) => encDisplayEmail),
  }));
}
