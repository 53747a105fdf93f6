import type { BasicError } from 'corvane-err-utils';
import type { NumericBoolean } from 'corvane-interface';
import type { IUserProfile } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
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
export class QueryMailContactListByKeywordReactiveModel extends ReactiveModel<{
  contactList: SuggestedContact[];
  isLoading: boolean;
  error?: BasicError;
}> {
  constructor(deps: Pick<SdkDeps, 'requestClient'>, query: MailContactQuery) {
    super({ initValue: { contactList: [], isLoading: true } });
    void this.load(deps, query);
  }

  override deactivate(): void {
    // It loads once and follows nothing.
  }

  private async load({ requestClient }: Pick<SdkDeps, 'requestClient'>, query: MailContactQuery) {
    const response = await requestClient.request('NavigateSearchSuggestion', query);
    if (response.isErr()) {
      this.setValue({ contactList: [], isLoading: false, error: response.value });
      return;
    }
    const contactList = (response.value.dataList ?? []).flatMap<SuggestedContact>(
      ({ rcpList = [], multiple }) => (multiple ? mergeContacts(rcpList) : rcpList),
    );
    this.setValue({ contactList, isLoading: false });
  }
}

function mergeContacts(contacts: Contact[]): SuggestedContact[] {
  return contacts.slice(0, 1).map((first) => ({
    ...first,
    email: contacts.map(({ email }) => email),
    displayEmail: contacts.map(({ displayEmail }) => displayEmail),
    encDisplayEmail: contacts.map(({ encDisplayEmail = '' }) => encDisplayEmail),
  }));
}
