/*
 * Shows a dialog that lists the user's folders as checkboxes and saves the contact again with the
 * ticked ones as its tagIds. The ticks live in the dialog, while the row below it keeps its own
 * state for naming a new folder. That row hands nothing back: a created folder reaches the
 * checkboxes through the folder model that the dialog reads. A successful save shows a toast and
 * then calls onOk, which leaves closing to the parent.
 */
import { Checkbox } from 'antd';
import {
  AddIcon,
  CheckOutlinedIcon,
  CloseIcon,
  CorVaneButton,
  IconButton,
  MessageContentWithAction,
  useReactiveValue,
  useRunningFn,
} from 'corvane-component';
import type { PeopleSDK } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneInput, CorVaneModal } from '#web/components/index.ts';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { convertFormValuesToSaveContactParams } from '../contacts/contactFormValues.ts';

/**
 * One fixed key lets the toast's action remove it, and makes a later save replace a toast still on
 * screen.
 */
const toastKey = 'contact-folders-saved';
const toastSeconds = 6;

/**
 * The tripled selector outranks the checkbox group's own styles, which a single class might not.
 */
const Folders = styled(Checkbox.Group<string>)`
  &&& {
    display: flex;
    flex-flow: column;
    gap: 8px;
    margin-bottom: 12px;
  }
`;

const InputRow = styled.div`
  display: flex;
  gap: 4px;
  align-items: center;
`;

export type ContactToFile = {
  /** Of the account that holds the contact. */
  peopleSDK: PeopleSDK;
  email: string;
  name: string;
  contactId: string;
  onShowContactDetail?: (contact: { contactId: string; folderId: string | undefined }) => void;
};

/** Files a contact in any of the user's own contact folders. */
export function AddContactToFoldersModal({
  peopleSDK,
  email,
  name,
  contactId,
  onShowContactDetail,
  onCancel,
  onOk,
}: ContactToFile & { onCancel: () => void; onOk: () => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { dataList } = useReactiveValue(peopleSDK.getContactsFoldersRM()).value;
  // Starts empty on every mount, so folders that already hold the contact are not ticked
  // beforehand.
  const [folderIds, setFolderIds] = useState<string[]>([]);

  const [isSaving, save] = useRunningFn(async () => {
    // The id ties this save to the contact that already exists. The name also serves as firstName,
    // so Ann is sent with both set to "Ann".
    const contact = {
      ...convertFormValuesToSaveContactParams({ email, name, firstName: name, tagIds: folderIds }),
      id: contactId,
    };
    const saved = await peopleSDK.saveContact(contact);
    // Returning before onOk keeps the dialog and its ticks in place, so the user can press OK
    // again.
    if (saved.isErr()) return showError(saved.value, 'misctext.sendRequestFailed');

    // Without a detail callback this is undefined, and the toast shows its text alone.
    const action = onShowContactDetail && {
      title: t('misctext.go.check'),
      onClick() {
        // Of several ticked folders the first is opened. It is read from the contact as sent, so
        // ticks changed later don't affect it.
        onShowContactDetail({ contactId, folderId: contact.tagIds[0] });
        message.destroy(toastKey);
      },
    };
    void message.success({
      key: toastKey,
      duration: toastSeconds,
      content: <MessageContentWithAction content={t('misctext.set.success')} action={action} />,
    });
    onOk();
  });

  return (
    <CorVaneModal
      open
      size="S"
      titleOption={{ title: t('people.contacts.folder.set') }}
      okButtonProps={{ loading: isSaving }}
      onCancel={onCancel}
      onOk={save}
    >
      <Folders
        value={folderIds}
        onChange={setFolderIds}
        options={dataList
          .filter(({ system, isShared }) => !system && !isShared)
          .map((folder) => ({ value: folder.id, label: folder.name }))}
      />
      <AddFolderRow peopleSDK={peopleSDK} />
    </CorVaneModal>
  );
}

/**
 * Switches between a button and an input through folderName: undefined shows the button, and an
 * empty string already counts as an open input. Cancelling or creating sets it back to undefined,
 * which also discards the typed text.
 */
function AddFolderRow({ peopleSDK }: { peopleSDK: PeopleSDK }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  /** Undefined while the row is a button. */
  const [folderName, setFolderName] = useState<string>();
  const [isCreating, setIsCreating] = useState(false);

  if (folderName === undefined) {
    return (
      <CorVaneButton type="dashed" icon={<AddIcon />} onClick={() => setFolderName('')}>
        {t('people.contacts.folder.add')}
      </CorVaneButton>
    );
  }

  const create = async () => {
    // The buttons are disabled during a request, but a read-only input still receives Enter, so
    // that path is stopped here.
    if (isCreating) return;
    setIsCreating(true);
    const created = await peopleSDK.createContactFolder({ folderName });
    setIsCreating(false);
    if (created.isOk()) {
      void message.success(t('people.contacts.add.folder.success'));
      setFolderName(undefined);
    } else if (created.value.code === GlobalErrCode.PEOPLE_CONTACT_FOLDER_NAME_EMPTY) {
      // An empty name is sent like any other and recognised by its error code. folderName stays
      // set, so the input remains open for another try.
      void message.error(t('misctext.name.empty.err'));
    } else showError(created.value, 'people.contacts.folder.add.failed');
  };

  return (
    <InputRow>
      <CorVaneInput
        autoFocus
        aria-label={t('misctext.name')}
        placeholder={t('misctext.input.placeholder')}
        readOnly={isCreating}
        value={folderName}
        onChange={(event) => setFolderName(event.target.value)}
        onPressEnter={(event) => {
          // Enter creates the folder here and must not also reach key handlers of the elements
          // around the row.
          event.stopPropagation();
          void create();
        }}
      />
      <IconButton
        title={t('misctext.ok')}
        icon={<CheckOutlinedIcon size={16} />}
        disabled={isCreating}
        onClick={create}
      />
      <IconButton
        title={t('misctext.cancel')}
        icon={<CloseIcon />}
        disabled={isCreating}
        onClick={() => setFolderName(undefined)}
      />
    </InputRow>
  );
}
