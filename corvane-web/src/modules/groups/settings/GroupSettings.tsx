/*
 * Shows the settings of one group: its name, address, administrators and members, with buttons to
 * leave or delete it. GroupSettings holds only the options of the edit dialog, while SettingItems
 * loads the group's info, members and administrators and shows an error or a spinner instead of
 * the rows until they are there. The dialog is a sibling of the items, so it outlives such a
 * switch; the members item opens it through onOpenModal. The administrator flag in the loaded info
 * decides what can be edited and whether the delete button appears.
 */
import { CorVaneButton } from 'corvane-component';
import { useState } from 'react';
import { styled } from 'styled-components';
import { ErrorResult, SpinLoading, useExclusiveInPlaceEditor } from '#web/components/index.ts';
import { useCopyText, useCoreSDK, useIsMyAddress, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EditGroupModal, type EditGroupModalOptions } from '../editing/EditGroupModal.tsx';
import {
  type Group,
  useGroupAdministratorList,
  useGroupInfo,
  useGroupMemberList,
} from '../groupHooks.ts';
import { GroupAdministratorsSettingItem } from './GroupAdministratorsSettingItem.tsx';
import { GroupDeleteButton } from './GroupDeleteButton.tsx';
import { GroupExitButton } from './GroupExitButton.tsx';
import { GroupMembersSettingItem } from './GroupMembersSettingItem.tsx';
import { SettingItem } from './SettingItem.tsx';

const Rows = styled.div`
  max-width: 800px;
  padding: 8px 24px 24px;
`;

const Buttons = styled.div`
  display: flex;
  gap: 8px;
  margin-top: 24px;
`;

function GroupNameSettingItem({ groupEmail, groupName, canEdit }: Group & { canEdit: boolean }) {
  const { t } = useTranslation();
  const { groupSDK } = useCoreSDK();
  const showError = useShowError();
  const { startEdit, editorNode } = useExclusiveInPlaceEditor({
    async onSubmit({ value: groupNewName }) {
      const renamed = await groupSDK.renameGroup({ groupEmail, groupNewName });
      if (renamed.isErr()) showError(renamed.value, 'misctext.save.failed');
      // The editor gets the result after a failure too, so it can tell a failed rename from a
      // saved one.
      return renamed;
    },
  });
  // For a user who can't edit, this is false, which React renders as nothing.
  const rename = canEdit && (
    <CorVaneButton
      type="link"
      onClick={() => startEdit({ id: groupEmail, defaultValue: groupName })}
    >
      {t('misctext.rename')}
    </CorVaneButton>
  );
  return (
    <SettingItem label={t('misctext.name')} actions={rename}>
      {editorNode ?? groupName}
    </SettingItem>
  );
}

function GroupEmailSettingItem({ groupEmail }: { groupEmail: string }) {
  const { t } = useTranslation();
  const copyText = useCopyText();
  const copy = (
    <CorVaneButton type="link" onClick={() => copyText(groupEmail)}>
      {t('common.copy')}
    </CorVaneButton>
  );
  return (
    <SettingItem label={t('group.label.address')} actions={copy}>
      {groupEmail}
    </SettingItem>
  );
}

interface GroupSettingsProps extends Group {
  onCloseSettingPage: () => void;
}

export function GroupSettings(props: GroupSettingsProps) {
  // Undefined means that no dialog is open. The identity of the options object marks one opening:
  // if a save from the first opening ends while a second one is shown, the objects differ and the
  // second stays.
  const [modal, setModal] = useState<EditGroupModalOptions>();
  return (
    <>
      <SettingItems {...props} onOpenModal={setModal} />
      {/* Stays open, with what the user has entered, when the items fail to load again. */}
      {modal && (
        <EditGroupModal
          {...modal}
          // A save can end after the user has closed the dialog and opened it again.
          onFinish={() => setModal((current) => (current === modal ? undefined : current))}
        />
      )}
    </>
  );
}

function SettingItems({
  onCloseSettingPage,
  onOpenModal,
  ...group
}: GroupSettingsProps & { onOpenModal: (modal: EditGroupModalOptions) => void }) {
  const { groupEmail } = group;
  const isMyAddress = useIsMyAddress();
  const info = useGroupInfo(groupEmail);
  const members = useGroupMemberList(groupEmail);
  const admins = useGroupAdministratorList(groupEmail);
  const { groupAdministratorList, ...adminState } = admins.groupAdministratorListReactiveValue;

  // Editing replaces whole lists, so nothing is offered before both have loaded.
  const error = info.value?.error ?? members.error ?? adminState.error;
  if (error) {
    // Starts all three loads again, whichever failed. Where members.reload is missing, the call
    // gives undefined, which Promise.all takes as already done.
    const reload = () => Promise.all([info.reload(), members.reload?.(), admins.reload()]);
    return <ErrorResult errorCode={error.code} traceId={error.traceId} reload={reload} />;
  }
  // Loading counts only while a list is empty. When a list of 12 members is reloaded, isLoading is
  // true but the length isn't 0, so the rows stay instead of giving way to the spinner.
  const isLoading =
    (members.isLoading && members.groupMemberList.length === 0) ||
    (adminState.isLoading && groupAdministratorList.length === 0);
  // The rows below read the info and pass isMyAddress on without a check, so both must be there
  // from here on.
  if (isLoading || !info.value?.info || !isMyAddress) return <SpinLoading />;

  const item = { ...group, canEdit: info.value.info.isAdministrator };
  return (
    <Rows>
      <GroupNameSettingItem {...item} />
      <GroupEmailSettingItem groupEmail={groupEmail} />
      <GroupAdministratorsSettingItem {...item} administrators={groupAdministratorList} />
      <GroupMembersSettingItem
        {...item}
        members={members.groupMemberList}
        onOpenModal={onOpenModal}
      />
      <Buttons>
        <GroupExitButton
          {...group}
          groupAdministratorsEmails={groupAdministratorList.map(({ email }) => email)}
          isMyAddress={isMyAddress}
          onLeft={onCloseSettingPage}
        />
        {item.canEdit && <GroupDeleteButton {...group} onCloseSettingPage={onCloseSettingPage} />}
      </Buttons>
    </Rows>
  );
}
