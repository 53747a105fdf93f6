/*
 * Saves an address as a contact at once and offers the choice of folders afterwards, from a toast.
 * One hook supplies the function that opens the dialog, and the other takes it as an argument, so
 * a view calls them in that order. A set of recent contacts, kept for the life of the component,
 * stops the same address from being saved twice in quick succession.
 */
import { MessageContentWithAction, useComponentToImperativeAPI } from 'corvane-component';
import { isSameEmail } from 'corvane-spec';
import { lazy, useCallback, useState } from 'react';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { convertFormValuesToSaveContactParams } from '../contacts/contactFormValues.ts';
import type { ContactToFile } from './AddContactToFoldersModal.tsx';

/**
 * React.lazy expects a default export, so the named one is wrapped. The dialog's code is fetched
 * when it is first rendered.
 */
const AddContactToFoldersModal = lazy(async () => ({
  default: (await import('./AddContactToFoldersModal.tsx')).AddContactToFoldersModal,
}));

const toastSeconds = 6;

type AddedContact = Omit<ContactToFile, 'contactId'>;

/**
 * Cancelling and saving both end the dialog the same way; the caller isn't told which happened.
 */
const AwaitedModal = ({ onFinish, ...contact }: ContactToFile & { onFinish: () => void }) => (
  <AddContactToFoldersModal {...contact} onCancel={onFinish} onOk={onFinish} />
);

/** Render `contextHolder` for the dialog to show. */
export function useAddContactToFolders() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  return { openAddContactToFoldersModal: show, contextHolder: ctxHolder };
}

/** Returns a function that saves an email address as a contact and offers to file it in folders. */
export function useAddAsContact({
  openAddContactToFoldersModal,
}: {
  openAddContactToFoldersModal: (contact: ContactToFile) => void;
}) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  /** Views offer to add somebody until they have loaded the new contact. */
  const [latest] = useState(() => new Set<AddedContact>());

  return useCallback(
    async (contact: AddedContact): Promise<void> => {
      const { peopleSDK, email, name } = contact;
      // The account counts too: the same address may be added to two accounts side by side.
      const isSame = (one: AddedContact) =>
        one.peopleSDK === peopleSDK && isSameEmail(one.email, email);
      // The check and the add run before the first await, so a second press during the save
      // already finds the entry.
      if (latest.values().some(isSame)) return;
      latest.add(contact);
      const saved = await peopleSDK.saveContact(
        convertFormValuesToSaveContactParams({ email, name }),
      );
      if (saved.isErr()) {
        // A failed save must free the address, or pressing again would do nothing.
        latest.delete(contact);
        return showError(saved.value, 'misctext.sendRequestFailed');
      }
      // The entry outlives the save by 6 × 1000 ms, as long as the toast stays up.
      setTimeout(() => latest.delete(contact), toastSeconds * 1000);

      const key = `message-key-${Date.now()}`;
      const { contactId } = saved.value;
      const action = {
        title: t('people.contacts.folder.set'),
        onClick() {
          message.destroy(key);
          openAddContactToFoldersModal({ ...contact, contactId });
        },
      };
      const text = t('people.contacts.added.to.my.contacts');
      void message.success({
        key,
        duration: toastSeconds,
        content: <MessageContentWithAction content={text} action={action} />,
      });
    },
    [openAddContactToFoldersModal, message, showError, t, latest],
  );
}
