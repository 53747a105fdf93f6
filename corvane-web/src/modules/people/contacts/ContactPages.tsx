import { useObservable } from 'corvane-component';
import type { ContactToSave, CreationForm } from 'corvane-core-sdk';
import { ContactsSystemFolderIds } from 'corvane-interface';
import { use, useState } from 'react';
import { UnsavedEditsContext, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ContactsDetail, NoContact } from '../detail/ContactsDetail.tsx';
import { useContactInfo } from '../detail/useContactInfo.ts';
import { ContactDetailExtraInfoMap } from '../peopleNavigation.ts';
import { DetailPane } from '../tab/paneParts.tsx';
import {
  ContactCreationDetailId,
  ExportContactDetailId,
  ImportContactDetailId,
  type PageProps,
} from '../tab/peopleRoute.ts';
import { ExportContacts } from '../transfer/ExportContacts.tsx';
import { ImportContacts } from '../transfer/ImportContacts.tsx';
import { ContactEditForm } from './ContactEditForm.tsx';
import {
  type ContactFormValues,
  convertFormValuesToSaveContactParams,
  toStoredEdits,
} from './contactFormValues.ts';
import { isFilingFolder, toEditedContact, toFormValues } from './storedContact.ts';

export const contactPageIds = [
  ContactCreationDetailId,
  ImportContactDetailId,
  ExportContactDetailId,
];

interface FormPageProps {
  onOk: (contactId: string) => void;
  onCancel: () => void;
}

function useSaveContact(onOk: FormPageProps['onOk']) {
  const { peopleSDK } = useCoreSDK();
  const showError = useShowError();
  return async (contact: ContactToSave, creation?: CreationForm) => {
    const saved = await peopleSDK.saveContact(contact, creation);
    if (saved.isOk()) onOk(saved.value.contactId);
    else showError(saved.value, 'misctext.sendRequestFailed');
  };
}

function NewContact({ onOk, ...form }: FormPageProps & { defaultValues: ContactFormValues }) {
  const { t } = useTranslation();
  const save = useSaveContact(onOk);
  return (
    <DetailPane>
      <h2>{t('people.contacts.addContact')}</h2>
      <ContactEditForm
        {...form}
        backupId={`contact:new:${form.defaultValues.email ?? ''}`}
        onSubmit={(values, creation) =>
          save(convertFormValuesToSaveContactParams(values), creation)
        }
      />
    </DetailPane>
  );
}

function EditContact({ id, onOk, onCancel }: FormPageProps & { id: string }) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const info = useContactInfo(id, { refetch: true });
  const save = useSaveContact(onOk);
  const showError = useShowError();
  /** A save that failed may only have lost its response, so an edit that is undone since counts, too. */
  const [editedFields] = useState(() => new Set<string>());
  const [editedFolderIds] = useState(() => new Set<string>());
  // The form starts over with newer data, but only while there is nothing in it to lose.
  const hasEdits = useObservable(use(UnsavedEditsContext).exist);
  const [data, setData] = useState(info.data);
  if (!hasEdits && data !== info.data) setData(info.data);
  if (!data) return <NoContact {...info} />;
  // A contact that was found by its email address lacks the parts of its name.
  if (data.contactId && data.contactId !== id) {
    return <EditContact id={data.contactId} onOk={onOk} onCancel={onCancel} />;
  }
  const values = toFormValues(data);
  /** Saving replaces the whole contact, and the form's other fields may have been changed elsewhere. */
  const saveEdits = async (edited: ContactFormValues) => {
    for (const field in toStoredEdits(edited, values)) editedFields.add(field);
    const folderIds = new Set(edited.tagIds);
    for (const folderId of folderIds.symmetricDifference(new Set(values.tagIds))) {
      editedFolderIds.add(folderId);
    }
    const edits = Object.entries(edited).filter(([field]) => editedFields.has(field));
    const model = peopleSDK.getContactInfoRM({ contactInfoId: id });
    const loaded = await model.reload();
    if (loaded.isErr()) return showError(loaded.value, 'misctext.sendRequestFailed');
    const latest = model.value.data ?? data;
    const latestValues = toFormValues(latest);
    const tagIds = new Set(latestValues.tagIds)
      .difference(editedFolderIds)
      .union(folderIds.intersection(editedFolderIds));
    const merged = { ...latestValues, ...Object.fromEntries(edits), tagIds: [...tagIds] };
    await save(toEditedContact(latest, merged));
  };
  return (
    <DetailPane>
      <h2>{t('people.card.editContact')}</h2>
      <ContactEditForm
        key={JSON.stringify(values)}
        backupId={`contact:${id}`}
        defaultValues={values}
        onSubmit={saveEdits}
        onCancel={onCancel}
      />
    </DetailPane>
  );
}

/** The detail column of the personal contacts. */
export function ContactPages({
  id,
  route,
  navigate,
  onDeleted,
}: PageProps<'contacts'> & { id: string; onDeleted: () => void }) {
  const { navType, listId, detailExtraInfo } = route;
  const open = (detailId?: string) => navigate({ navType, listId, detailId });
  const { clear: clearEdits } = use(UnsavedEditsContext);
  function openSaved(contactId: string) {
    clearEdits();
    open(contactId);
  }

  if (id === ImportContactDetailId) return <ImportContacts onClose={() => open()} />;
  if (id === ExportContactDetailId) return <ExportContacts onClose={() => open()} />;
  if (id === ContactCreationDetailId) {
    const { addr: email, name } = typeof detailExtraInfo === 'object' ? detailExtraInfo : {};
    const tagIds = [listId].filter(isFilingFolder);
    return (
      <NewContact
        defaultValues={{ email, name, firstName: name, tagIds }}
        onOk={openSaved}
        onCancel={() => navigate({ navType, listId: ContactsSystemFolderIds.AllMailContacts })}
      />
    );
  }
  const extraInfo = ContactDetailExtraInfoMap.Edit;
  if (detailExtraInfo === extraInfo) {
    return <EditContact key={id} id={id} onOk={openSaved} onCancel={() => open(id)} />;
  }
  const edit = () => navigate({ navType, listId, detailId: id, extraInfo });
  return <ContactsDetail id={id} onEdit={edit} onDeleted={onDeleted} />;
}
