import { ContactsLOutlinedIcon } from 'corvane-component';
import { defineTab } from '#web/service/tabs/index.ts';
import { peopleTabConfig } from './peopleTabConfig.ts';

export * from './addContact/useAddAsContact.tsx';
export * from './card/LazyPeopleInfoCardMenu.ts';
export * from './card/PeopleInfoCardMenu.tsx';
export * from './contactSelect/AccountSelector.tsx';
export * from './contactSelect/ContactSelectFormInput.tsx';
export * from './contactSelect/ContactSelectInput.tsx';
export * from './contactSelect/describeNonAddresses.ts';
export * from './departments/DepartmentDisplayName.tsx';
export * from './departments/useDepartmentApi.ts';
export * from './departments/useDepartmentsSelectModal.tsx';
export * from './mailGroups/AddressInput.tsx';
export * from './mailGroups/useMailGroupDomain.ts';
export { PeopleNavKey } from './peopleNavigation.ts';
export * from './peopleTabConfig.ts';
export {
  getSelectedMailboxes,
  getSelectedPeople,
  type SelectedPeople,
  type SelectItem,
  type SelectPeopleParams,
  toUserItem,
} from './picker/selection.ts';
export * from './picker/usePeoplePicker.ts';
export * from './picker/usePeopleSelectModal.tsx';
export * from './suggestions/PeopleSuggestionItem.tsx';
export { runSearch } from './suggestions/runSearch.ts';
export { usePeopleDetail } from './usePeopleDetail.ts';

export const peopleTabs = [
  defineTab({
    config: peopleTabConfig,
    titleKey: 'shell.module.people',
    Icon: ContactsLOutlinedIcon,
    loadView: async () => (await import('./tab/PeopleModule.tsx')).PeopleModule,
  }),
];
