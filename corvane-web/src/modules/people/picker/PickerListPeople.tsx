/*
 * Picks the list component that fits the `type` of a picker node and gives it the id by which that
 * list is fetched. Clicked people come back through `onContactClick` as mail boxes. The topmost
 * department is the special case, because its node carries a symbol that `root` has to resolve
 * first.
 */
import type { MailBox } from 'corvane-spec';
import { RootDepartmentIdSymbol } from '../departments/departmentId.ts';
import type { useDepartmentData } from '../departments/useDepartmentApi.ts';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { PeopleList } from './PeopleList.tsx';
import * as lists from './sourceLists.tsx';
import type { PickerList } from './usePickerLists.ts';

interface PickerListPeopleProps {
  list: PickerList;
  /** The organisation's topmost department, which has no id before it is loaded. */
  root: ReturnType<typeof useDepartmentData>;
  onContactClick: (mailBox: MailBox) => void;
}

/** The people of the node that is chosen in the picker's tree. */
export function PickerListPeople({ list, root, ...common }: PickerListPeopleProps) {
  switch (list.type) {
    case PeopleNavKey.Directory: {
      // Other departments use their own id. The symbol must not reach `OrgContactList`, which
      // takes a string.
      const departmentId = list.id === RootDepartmentIdSymbol ? root.data?.id : list.id;
      if (departmentId) return <lists.OrgContactList departmentId={departmentId} {...common} />;
      // Without an id there is nothing to fetch yet, so an empty list takes over the state of the
      // root lookup and can show that instead of people.
      return <PeopleList {...root} peopleList={[]} onPeopleClick={common.onContactClick} />;
    }
    case PeopleNavKey.MailGroup:
      return <lists.MailGroupList listId={list.id} {...common} />;
    case PeopleNavKey.Contacts:
      return <lists.GroupedContactList listId={list.id} {...common} />;
    case PeopleNavKey.SharedContacts:
      return <lists.SharedContactList folderId={list.id} {...common} />;
    case PeopleNavKey.VipContacts:
      return <lists.VipContactList {...common} />;
    case PeopleNavKey.RecentRecipients:
      return <lists.RecentRecipientList {...common} />;
    case PeopleNavKey.MeetingRoom:
      return <lists.MeetingRoomList {...common} />;
  }
}
