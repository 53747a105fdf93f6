import { mailBoxToPerson, type Person, personToMailBox } from 'corvane-spec';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getSelectedMailboxes,
  PeopleNavKey,
  toUserItem,
  usePeopleSelectModal,
} from '#web/modules/people/index.ts';

/** `pickMembers` resolves to undefined when the user cancels. */
export function useMemberPicker() {
  const { t } = useTranslation();
  const { selectPeople, modalPlaceholder: ctxHolder } = usePeopleSelectModal();

  async function pickMembers(present: readonly Person[]): Promise<Person[] | undefined> {
    const members = present.map(personToMailBox).map(toUserItem);
    const picked = await selectPeople({
      resultBoxList: [{ id: 'members', name: t('group.add.member') }],
      defaultActiveResultBoxId: 'members',
      defaultSelectedPeople: { members },
      enablePeopleTypes: [PeopleNavKey.Directory],
    });
    if (picked.isErr()) return undefined;
    return getSelectedMailboxes(picked.value.members).map(mailBoxToPerson);
  }
  return { pickMembers, ctxHolder };
}
