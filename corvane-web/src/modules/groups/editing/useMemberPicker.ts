import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getSelectedMailboxes,
  PeopleNavKey,
  toUserItem,
  usePeopleSelectModal,
} from '#web/modules/people/index.ts';

export interface GroupMember {
  email: string;
  name: string;
}

/** `pickMembers` resolves to undefined when the user cancels. */
export function useMemberPicker() {
  const { t } = useTranslation();
  const { selectPeople, modalPlaceholder: ctxHolder } = usePeopleSelectModal();

  async function pickMembers(present: readonly GroupMember[]): Promise<GroupMember[] | undefined> {
    const members = present.map(({ email, name }) => toUserItem({ addr: email, name }));
    const picked = await selectPeople({
      resultBoxList: [{ id: 'members', name: t('group.add.member') }],
      defaultActiveResultBoxId: 'members',
      defaultSelectedPeople: { members },
      enablePeopleTypes: [PeopleNavKey.Directory],
    });
    if (picked.isErr()) return undefined;
    return getSelectedMailboxes(picked.value.members).map(({ addr, name }) => ({
      email: addr,
      name,
    }));
  }
  return { pickMembers, ctxHolder };
}
