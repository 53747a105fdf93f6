import { CorVaneButton } from 'corvane-component';
import type { PeopleProfile } from 'corvane-request-routes';
import type { ReactNode } from 'react';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { lowerCaseFirstLetter } from '#web/utils/index.ts';
import { useRecentRecipientList, useVipContactList } from '../data/listHooks.ts';
import { ListHeader } from '../tab/paneParts.tsx';
import { PeopleList, toRow } from './PeopleList.tsx';
import type { RowListProps } from './RowList.tsx';

interface AddressListProps {
  highlightPeopleEmail?: string;
  onPeopleClick: (people: PeopleProfile) => void;
}

function PeopleListWithAction({
  peopleList,
  highlightPeopleEmail,
  onPeopleClick,
  header,
  ...state
}: AddressListProps & RowListProps & { peopleList: readonly PeopleProfile[]; header?: ReactNode }) {
  const list = peopleList.map((one) => toRow(one, one.displayEmail, () => onPeopleClick(one)));
  return (
    <>
      <ListHeader title={state.label} total={list.length}>
        {header}
      </ListHeader>
      <PeopleList {...state} list={list} highlightKey={highlightPeopleEmail} />
    </>
  );
}

export function VipContactList(props: AddressListProps) {
  const { t } = useTranslation();
  const { contactList, ...state } = useVipContactList();
  return (
    <PeopleListWithAction
      {...props}
      {...state}
      peopleList={contactList}
      label={t('people.contacts.navigation.starred')}
      emptyText={t('people.vip.empty')}
    />
  );
}

export function RecentRecipientList(props: AddressListProps) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const showError = useShowError();
  const { recipientList, ...state } = useRecentRecipientList();

  async function clear() {
    const cleared = await peopleSDK.clearRecentRecipientList();
    if (cleared.isOk()) return;
    const actionDesc = lowerCaseFirstLetter(t('people.clear.recent.recipients'));
    const message = cleared.value.message || t('misctext.action.failed', { actionDesc });
    showError({ ...cleared.value, message }, 'misctext.sendRequestFailed');
  }

  return (
    <PeopleListWithAction
      {...props}
      {...state}
      peopleList={recipientList}
      label={t('people.contacts.navigation.recent.recipients')}
      emptyText={t('people.recent.empty')}
      header={
        recipientList.length > 0 && (
          <CorVaneButton type="link" size="small" onClick={clear}>
            {t('people.clear.recent.recipients')}
          </CorVaneButton>
        )
      }
    />
  );
}
