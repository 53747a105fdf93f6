import { ContactsLOutlinedIcon } from 'corvane-component';
import { defineTab, loadTabPlaceholder } from '#web/service/tabs/index.ts';
import { peopleTabConfig } from './peopleTabConfig.ts';

export * from './addContact/useAddAsContact.tsx';
export * from './card/LazyPeopleInfoCardMenu.ts';
export * from './card/PeopleInfoCardMenu.tsx';
export * from './peopleTabConfig.ts';
export * from './usePeopleDetail.ts';

export const peopleTabs = [
  defineTab({
    config: peopleTabConfig,
    titleKey: 'shell.module.people',
    Icon: ContactsLOutlinedIcon,
    loadView: loadTabPlaceholder,
  }),
];
