import { MessageContentWithAction } from 'corvane-component';
import { lazy, Suspense, useCallback, useState } from 'react';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ContactToFile } from './AddContactToFoldersModal.tsx';
import { type ContactStore, toSavedContact } from './contactStore.ts';

const AddContactToFoldersModal = lazy(async () => ({
  default: (await import('./AddContactToFoldersModal.tsx')).AddContactToFoldersModal,
}));

const toastSeconds = 6;

/** Render `contextHolder` for the dialog to show. */
export function useAddContactToFolders(peopleSDK: ContactStore) {
  const [contact, setContact] = useState<ContactToFile>();
  const close = () => setContact(undefined);
  const openAddContactToFoldersModal: (contact: ContactToFile) => void = setContact;
  const contextHolder = contact && (
    <Suspense>
      <AddContactToFoldersModal {...contact} peopleSDK={peopleSDK} onCancel={close} onOk={close} />
    </Suspense>
  );
  return { contextHolder, openAddContactToFoldersModal };
}

/** Returns a function that saves an email address as a contact and offers to file it in folders. */
export function useAddAsContact({
  peopleSDK,
  openAddContactToFoldersModal,
  onShowContactDetail,
}: Pick<ContactToFile, 'onShowContactDetail'> & {
  peopleSDK: ContactStore;
  openAddContactToFoldersModal: (contact: ContactToFile) => void;
}) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();

  return useCallback(
    async ({ email, name }: { email: string; name: string }): Promise<void> => {
      const saved = await peopleSDK.saveContact(toSavedContact({ email, name }));
      if (saved.isErr()) return showError(saved.value, 'misctext.sendRequestFailed');

      const key = `message-key-${Date.now()}`;
      const { contactId } = saved.value;
      const action = {
        title: t('people.contacts.folder.set'),
        onClick() {
          message.destroy(key);
          openAddContactToFoldersModal({ email, name, contactId, onShowContactDetail });
        },
      };
      const text = t('people.contacts.added.to.my.contacts');
      void message.success({
        key,
        duration: toastSeconds,
        content: <MessageContentWithAction content={text} action={action} />,
      });
    },
    [peopleSDK, openAddContactToFoldersModal, onShowContactDetail, message, showError, t],
  );
}
