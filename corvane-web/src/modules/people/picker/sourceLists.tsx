/*
 * Connects the sources of the picker to the shared `PeopleList`. Most components here call one
 * data hook, convert its entries to mail boxes and spread the rest of the hook's state onto the
 * list, so loading, errors and paging are dealt with in one place. Meeting rooms are the
 * exception: they are searched through the SDK, and the component collects the pages itself.
 */
import type { MeetingRoom } from 'corvane-request-routes';
import type { MailBox } from 'corvane-spec';
import { useCallback, useMemo, useState } from 'react';
import { useCoreSDK, useModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  useAccountListInfo,
  useContactListInfo,
  useGroupListInfo,
  useRecentRecipientList,
  useSharedContactList,
  useVipContactList,
} from '../data/listHooks.ts';
import { type PeopleMailGroupListId, PeopleNavKey } from '../peopleNavigation.ts';
import { PeopleList } from './PeopleList.tsx';
import { entriesToMailBoxes, profilesToMailBoxes } from './toMailBoxes.ts';

type ListProps = { onContactClick: (mailBox: MailBox) => void };

/**
 * The memo keeps the same array for as long as `accountList` is unchanged. Calling the hook inside
 * the JSX is allowed because that expression runs on every render.
 */
export function OrgContactList({
  departmentId,
  onContactClick,
}: ListProps & { departmentId: string }) {
  const { t } = useTranslation();
  const { accountList, ...state } = useAccountListInfo(departmentId);
  return (
    <PeopleList
      {...state}
      errorReplacesRows
      peopleList={useMemo(() => profilesToMailBoxes(accountList), [accountList])}
      emptyText={t('contact.directory.no.people')}
      onPeopleClick={onContactClick}
    />
  );
}

/**
 * Passes `peopleType`, which the other lists leave out, because its rows are mail groups.
 */
export function MailGroupList({
  listId,
  onContactClick,
}: ListProps & { listId: PeopleMailGroupListId }) {
  const { mailGroupList, ...state } = useGroupListInfo(listId);
  return (
    <PeopleList
      {...state}
      errorReplacesRows
      peopleType={PeopleNavKey.MailGroup}
      peopleList={profilesToMailBoxes(mailGroupList)}
      onPeopleClick={onContactClick}
    />
  );
}

/**
 * Sets `errorReplacesRows` like the department and mail group lists; the shared, VIP, recent and
 * room lists do not.
 */
export function GroupedContactList({ listId, onContactClick }: ListProps & { listId: string }) {
  const { contactList, ...state } = useContactListInfo(listId);
  const peopleList = profilesToMailBoxes(contactList);
  return (
    <PeopleList
      {...state}
      errorReplacesRows
      peopleList={peopleList}
      onPeopleClick={onContactClick}
    />
  );
}

/**
 * Shared contacts go through `entriesToMailBoxes`, as rooms do, whereas the other lists use
 * `profilesToMailBoxes`.
 */
export function SharedContactList({ folderId, onContactClick }: ListProps & { folderId: string }) {
  const { sharedContactList, ...state } = useSharedContactList(folderId);
  const peopleList = entriesToMailBoxes(sharedContactList);
  return <PeopleList {...state} peopleList={peopleList} onPeopleClick={onContactClick} />;
}

export function VipContactList({ onContactClick }: ListProps) {
  const { contactList, ...state } = useVipContactList();
  const peopleList = profilesToMailBoxes(contactList);
  return <PeopleList {...state} peopleList={peopleList} onPeopleClick={onContactClick} />;
}

export function RecentRecipientList({ onContactClick }: ListProps) {
  const { recipientList, ...state } = useRecentRecipientList();
  const peopleList = profilesToMailBoxes(recipientList);
  return <PeopleList {...state} peopleList={peopleList} onPeopleClick={onContactClick} />;
}

/** Each page of rooms is a search of its own, with the cursor of the previous one. */
export function MeetingRoomList({ onContactClick }: ListProps) {
  const { peopleSDK } = useCoreSDK();
  // Holds the rooms of the pages before the current one, and the cursor that fetches the current
  // one. At first there are no rooms and no cursor, which asks for the first page.
  const [earlier, setEarlier] = useState<{ rooms: MeetingRoom[]; cursor?: string }>({ rooms: [] });
  const { cursor } = earlier;
  // The callback changes only with the SDK or the cursor. A new function on each render would ask
  // for a new search each time.
  const { model, value } = useModel(
    useCallback(() => peopleSDK.searchMeetingRoomRM({ keyword: '', cursor }), [peopleSDK, cursor]),
  );
  // With pages of 20, the first search gives 20 rooms; `loadMore` stores them with the next
  // cursor, and the following page makes it 40. While a search has no value yet, the earlier rooms
  // stay visible.
  const rooms = [...earlier.rooms, ...(value?.searchResult.users ?? [])];
  // `hasMore` needs the cursor as well as the flag, because a search without a cursor would start
  // again at the first page. A missing value counts as loading. `reload` repeats only the current
  // search and keeps the earlier pages.
  return (
    <PeopleList
      peopleList={entriesToMailBoxes(rooms)}
      isLoading={value?.isLoading ?? true}
      error={value?.error}
      hasMore={Boolean(value?.searchResult.hasMore && value.searchResult.nextCursor)}
      loadMore={() => setEarlier({ rooms, cursor: value?.searchResult.nextCursor })}
      reload={() => void model?.reload()}
      onPeopleClick={onContactClick}
    />
  );
}
