/*
 * Shows one contact with its fields, folders, attachments and the actions that the user may take.
 * The contact is looked up by id or address, and `NoContact` takes over while there is no data.
 * The contact's folders decide whether it is read-only, and that in turn decides on the edit and
 * delete actions and the link for adding an address.
 */
import { AddContactOutlinedIcon, DeleteIcon, EditIcon, TextStyleButton } from 'corvane-component';
import { ContactFolderPermission } from 'corvane-core-sdk';
import { CentringWrapper, Result, SpinLoading } from '#web/components/index.ts';
import { useApp, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { getContactFolderName } from '../peopleNavigation.ts';
import { DetailPane, LoadFailure } from '../tab/paneParts.tsx';
import { AttachmentRecords } from './AttachmentRecords.tsx';
import { emailRow, getAccountRows, getContactRows } from './infoRows.tsx';
import { useAddressActions, useDeleteContacts } from './peopleActions.tsx';
import { type FieldRow, InfoFields, ProfileHeader } from './profileParts.tsx';
import { useContactInfo } from './useContactInfo.ts';

/** Stands in for a contact that is loading, failed to load, or is gone. */
export function NoContact({ isLoading, error, reload }: ReturnType<typeof useContactInfo>) {
  const { t } = useTranslation();
  if (isLoading) return <SpinLoading />;
  // Tested before the not-found message, so that a failed request is not presented as a missing
  // contact.
  if (error) return <LoadFailure error={error} reload={reload} />;
  return (
    <CentringWrapper>
      <Result type="noContent" subTitle={t('people.contacts.notFound')} />
    </CentringWrapper>
  );
}

export function ContactsDetail({
  id,
  onEdit,
  onDeleted,
}: {
  /** Of a personal contact, or an email address. */
  id: string;
  /**
   * Without it, there is neither an edit action nor a link for adding an address.
   */
  onEdit?: () => void;
  /** Without it, the contact cannot be deleted. */
  onDeleted?: () => void;
}) {
  const { t } = useTranslation();
  const info = useContactInfo(id);
  const folders = useContactsFoldersInfo().dataList;
  // Hooks have to run before the early return below, so an empty object stands in until the
  // contact is loaded.
  const actions = useAddressActions(info.data?.baseInfo ?? {});
  const deleteContacts = useDeleteContacts();
  const { addAsContact } = useApp().people;
  const { enableAddContactsFromOrg } = useFeatureSet();
  if (!info.data) return <NoContact {...info} />;

  const { baseInfo, contactId, tagIdList = [], otherInfo, accountInfo } = info.data;
  const { displayName, displayEmail } = baseInfo;
  // Folders missing from the list stay as undefined, which keeps the positions in step with
  // `tagIdList`.
  const filedIn = tagIdList.map((tagId) => folders.find((folder) => folder.id === tagId));
  // One folder that is the user's own, writable or not found is enough to allow editing: a
  // read-only shared folder plus an own folder gives false. The length check is needed because
  // `every` is true for an empty list.
  const isReadOnly =
    filedIn.length > 0 &&
    filedIn.every(
      (it) => it?.isShared && it.accessPermission !== ContactFolderPermission.ReadWrite,
    );
  const edit = isReadOnly ? undefined : onEdit;

  const hasAddress = displayName && displayEmail;
  // Offered only for someone who is not yet a personal contact. If the person has a directory
  // account, the feature switch must be on as well.
  if (hasAddress && !contactId && addAsContact && (!accountInfo || enableAddContactsFromOrg)) {
    const onClick = () => addAsContact({ email: displayEmail, name: displayName });
    const icon = <AddContactOutlinedIcon size={16} />;
    actions.push({ title: t('people.contacts.add.to.contact'), icon, onClick });
  }
  // An entry that is not a stored contact can be edited only if it has both a name and an address.
  if (edit && (contactId || hasAddress)) {
    actions.push({ title: t('misctext.edit'), icon: <EditIcon size={16} />, onClick: edit });
  }
  if (!isReadOnly && onDeleted && contactId) {
    // `onDeleted` runs only if the deletion reports success, so otherwise the pane stays open.
    const onClick = async () =>
      (await deleteContacts([{ ...baseInfo, id: contactId }], filedIn)) && onDeleted();
    actions.push({ title: t('misctext.delete'), icon: <DeleteIcon size={16} />, onClick });
  }

  // A folder that was not found is passed on with its id and an empty name, and names that come
  // out empty are dropped before joining.
  const folderWords = tagIdList
    .map((tagId, index) => getContactFolderName(filedIn[index] ?? { id: tagId, name: '' }, t))
    .filter(Boolean)
    .join(t('people.contacts.separator.of.group.info'));
  const addEmail: FieldRow = [
    'email',
    'contact.person.info.title.email',
    edit && <TextStyleButton onClick={edit}>{t('people.contacts.addEmail')}</TextStyleButton>,
  ];
  // Used only without a directory account, since the account rows bring their own email row.
  const addressRow = displayEmail ? emailRow(displayEmail) : addEmail;
  return (
    <DetailPane>
      <ProfileHeader
        name={displayName || displayEmail}
        email={displayEmail}
        subtitle={accountInfo?.jobTitle ?? otherInfo?.title}
        actions={actions.map((action) => ({ ...action, tooltipPlacement: 'top' }))}
      />
      <InfoFields
        rows={[
          ...(accountInfo ? getAccountRows(accountInfo) : [addressRow]),
          ...getContactRows(otherInfo),
          ['folders', 'people.contacts.field.folders', folderWords],
        ]}
      />
      {displayEmail && <AttachmentRecords email={displayEmail} />}
    </DetailPane>
  );
}
