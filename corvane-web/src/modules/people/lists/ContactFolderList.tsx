import {
  CloseIcon,
  CorVaneButton,
  DeleteIcon,
  IconButton,
  UnReadFolderIcon,
  useStrictSelection,
} from 'corvane-component';
import { ContactFolderPermission } from 'corvane-core-sdk';
import { profileToPerson } from 'corvane-spec';
import { useMemo } from 'react';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContactListInfo, useContactsFoldersInfo } from '../data/listHooks.ts';
import { useComposeMailToRecipientsAction, useDeleteContacts } from '../detail/peopleActions.tsx';
import { getContactFolderName, PeopleNavKey } from '../peopleNavigation.ts';
import { ListHeader } from '../tab/paneParts.tsx';
import { ContactCreationDetailId, type Navigate } from '../tab/peopleRoute.ts';
import type { FolderListProps } from './organisationLists.tsx';
import { PeopleList, toRow } from './PeopleList.tsx';

export function ContactFolderList({
  listId,
  detailId,
  onOpen,
  navigate,
}: FolderListProps & { navigate: Navigate }) {
  const { t } = useTranslation();
  const { contactList, total, accessPermission, ...state } = useContactListInfo(listId);
  const folder = useContactsFoldersInfo().dataList.find(({ id }) => id === listId);
  const title = getContactFolderName(folder ?? { id: listId, name: t('people.myContacts') }, t);
  const isWritable = accessPermission === ContactFolderPermission.ReadWrite;

  const selection = useStrictSelection({
    candidateItems: useMemo(() => contactList.map(({ id }) => id), [contactList]),
  });
  const selectedIds = new Set(selection.list);
  const compose = useComposeMailToRecipientsAction({
    to: contactList
      .filter(({ id, displayEmail }) => selectedIds.has(id) && displayEmail)
      .map(profileToPerson),
  });
  const deleteContacts = useDeleteContacts();

  const closeDetail = useStableCallback((deletedIds: ReadonlySet<string>) => {
    if (detailId && deletedIds.has(detailId)) onOpen();
  });
  async function deleteSelected() {
    const selected = contactList.filter(({ id }) => selectedIds.has(id));
    if (await deleteContacts(selected, [folder])) closeDetail(selectedIds);
  }

  const newContact = { navType: PeopleNavKey.Contacts, listId, detailId: ContactCreationDetailId };
  return (
    <>
      {selectedIds.size === 0 ? (
        <ListHeader title={title} total={total} />
      ) : (
        <ListHeader title={t('people.selected', { count: selectedIds.size })}>
          <IconButton
            title={compose.title}
            icon={<UnReadFolderIcon size={16} />}
            disabled={!compose.action}
            onClick={() => compose.action?.()}
          />
          {isWritable && (
            <IconButton
              title={t('people.contacts.delete.selected')}
              icon={<DeleteIcon size={16} />}
              onClick={deleteSelected}
            />
          )}
          <IconButton
            title={t('people.selection.clear')}
            icon={<CloseIcon size={16} />}
            onClick={selection.removeAll}
          />
        </ListHeader>
      )}
      <PeopleList
        {...state}
        label={title}
        list={contactList.map((contact) => toRow(contact, contact.id, onOpen))}
        highlightKey={detailId}
        selectConfig={{ selectedKeys: selection.list, onSelectToggle: selection.toggle }}
        emptyText={t('people.contacts.folder.empty')}
        emptyActions={
          isWritable && (
            <CorVaneButton onClick={() => navigate(newContact)}>
              {t('people.contacts.addFirst')}
            </CorVaneButton>
          )
        }
      />
    </>
  );
}
