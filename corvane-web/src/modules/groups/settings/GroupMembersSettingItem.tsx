import { CorVaneButton } from 'corvane-component';
import type { Person } from 'corvane-spec';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleNavKey, usePeoplePicker } from '#web/modules/people/index.ts';
import { listNames } from '#web/utils/strings.ts';
import { createMemberUpdater } from '../editing/createMemberUpdater.ts';
import type { EditGroupModalOptions } from '../editing/EditGroupModal.tsx';
import type { Group } from '../groupHooks.ts';
import { SettingItem } from './SettingItem.tsx';

const emailsOf = (members: readonly Person[]) => members.map(({ email }) => email);

export function GroupMembersSettingItem({
  groupName,
  groupEmail,
  members,
  canEdit,
  onOpenModal,
}: Group & {
  members: readonly Person[];
  canEdit: boolean;
  onOpenModal: (modal: EditGroupModalOptions) => void;
}) {
  const { t } = useTranslation();
  const { groupSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { pickPeople, modalPlaceholder } = usePeoplePicker(t('group.add.member'), [
    PeopleNavKey.Directory,
  ]);

  function showUpdateGroupMembersModal() {
    const update = createMemberUpdater(groupSDK, groupEmail, emailsOf(members));
    onOpenModal({
      title: t('group.edit.group.member'),
      disableNameInput: true,
      disableEmailInput: true,
      disableAdminInput: true,
      initialInfo: {
        initialGroupName: groupName,
        initialGroupEmail: groupEmail,
        initialGroupMembers: members,
      },
      async onSubmit({ groupMembers }) {
        const updated = await update(emailsOf(groupMembers));
        if (updated.isErr()) showError(updated.value, 'group.save.members.failed');
        else void message.success(t('group.save.members.success'));
        return { submitStatus: updated.isOk() ? 'success' : 'error' };
      },
    });
  }

  async function addMembers() {
    const groupMembersEmails = emailsOf((await pickPeople()) ?? []);
    if (groupMembersEmails.length === 0) return;
    const added = await groupSDK.saveGroupMembers({ groupEmail, groupMembersEmails });
    if (added.isOk()) void message.success(t('group.setting.add.members.success'));
    else showError(added.value, 'group.setting.add.members.failed');
  }

  const actions = canEdit && (
    <>
      <CorVaneButton type="link" onClick={addMembers}>
        {t('misctext.add')}
      </CorVaneButton>
      <CorVaneButton type="link" onClick={showUpdateGroupMembersModal}>
        {t('misctext.edit')}
      </CorVaneButton>
    </>
  );
  return (
    <>
      <SettingItem label={t('people.card.members')} actions={actions}>
        {listNames(members)}
      </SettingItem>
      {modalPlaceholder}
    </>
  );
}
