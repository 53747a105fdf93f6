import { CorVaneButton } from 'corvane-component';
import type { SharedContact } from 'corvane-request-routes';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  useAccountListInfo,
  useSharedContactApi,
  useSharedContactList,
} from '../data/listHooks.ts';
import {
  useReportDirectoryVisit,
  useSharedContactsFoldersChain,
  useSubDepartmentList,
  useSubSharedFolderList,
} from '../data/organisationHooks.ts';
import { useLookup } from '../data/useLookup.ts';
import { type DepartmentId, RootDepartmentIdSymbol } from '../departments/departmentId.ts';
import { useDepartmentData } from '../departments/useDepartmentApi.ts';
import { DefaultListId } from '../peopleNavigation.ts';
import { ButtonRow, ListHeader } from '../tab/paneParts.tsx';
import { PeopleList, toRow } from './PeopleList.tsx';
import { NoRows } from './paging.tsx';

export interface FolderListProps {
  listId: string;
  detailId: string | undefined;
  onOpen: (detailId?: string) => void;
}

type OrganisationListProps = FolderListProps & { onFolderClick: (id: string) => void };

const maxFolderLinks = 12;

/** The way on from a level that has only further levels. */
function FolderLinks(props: {
  folders: readonly { id: string; name: string }[];
  onClick: (id: string) => void;
}) {
  return (
    <ButtonRow style={{ justifyContent: 'center' }}>
      {props.folders.slice(0, maxFolderLinks).map(({ id, name }) => (
        <CorVaneButton key={id} size="small" onClick={() => props.onClick(id)}>
          {name}
        </CorVaneButton>
      ))}
    </ButtonRow>
  );
}

function SubDepartments({ id, onClick }: { id: DepartmentId; onClick: (id: string) => void }) {
  return <FolderLinks folders={useSubDepartmentList(id).subDepartmentList} onClick={onClick} />;
}

function SubSharedFolders({ id, onClick }: { id: string; onClick: (id: string) => void }) {
  return <FolderLinks folders={useSubSharedFolderList(id).subSharedFolderList} onClick={onClick} />;
}

export function DirectoryList({ listId, detailId, onOpen, onFolderClick }: OrganisationListProps) {
  const { t } = useTranslation();
  const isRoot = listId === DefaultListId;
  const departmentId = isRoot ? RootDepartmentIdSymbol : listId;
  useReportDirectoryVisit(departmentId);
  const department = useDepartmentData(departmentId);
  const { accountList, total, ...state } = useAccountListInfo(
    isRoot ? department.data?.id : listId,
  );
  const waitsForRoot = isRoot && !department.data;
  const rootState = { ...department, isLoading: !department.error };
  const title = department.data?.name ?? t('contact.label.org.contact.people');
  function retry() {
    if (department.error) department.reload();
    state.loadMore();
  }
  return (
    <>
      <ListHeader title={title} total={total} />
      <PeopleList
        {...(waitsForRoot ? rootState : { ...state, reload: retry })}
        label={title}
        list={accountList.map((account) => toRow(account, account.email, onOpen))}
        highlightKey={detailId}
        emptyText={t('contact.directory.no.people')}
        emptyActions={<SubDepartments id={departmentId} onClick={onFolderClick} />}
      />
    </>
  );
}

export const toSharedRow = ({ id, name, email }: SharedContact, onOpen: (id: string) => void) =>
  toRow({ displayName: name, displayEmail: email }, id, onOpen);

export function SharedContactList(props: OrganisationListProps) {
  return props.listId === DefaultListId ? <RootSharedList {...props} /> : <SharedList {...props} />;
}

function RootSharedList(props: OrganisationListProps) {
  const { t } = useTranslation();
  const { getRootSharedFolderId } = useSharedContactApi();
  const { data: rootId, ...state } = useLookup(getRootSharedFolderId, true);
  if (rootId !== undefined) return <SharedList {...props} listId={rootId} />;
  return <NoRows {...(getRootSharedFolderId && state)} emptyText={t('people.picker.turnedOff')} />;
}

function SharedList({ listId, detailId, onOpen, onFolderClick }: OrganisationListProps) {
  const { t } = useTranslation();
  const { sharedContactList, total, ...state } = useSharedContactList(listId);
  const { foldersChain } = useSharedContactsFoldersChain(listId);
  const title = foldersChain.at(-1)?.name ?? t('people.sharedContacts');
  return (
    <>
      <ListHeader title={title} total={total} />
      <PeopleList
        {...state}
        label={title}
        list={sharedContactList.map((contact) => toSharedRow(contact, onOpen))}
        highlightKey={detailId}
        emptyText={t('people.contacts.folder.empty')}
        emptyActions={<SubSharedFolders id={listId} onClick={onFolderClick} />}
      />
    </>
  );
}
