import { mailBoxToPerson, type Person, personToMailBox } from 'corvane-spec';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getSelectedMailboxes,
  PeopleNavKey,
  type SelectItem,
  toUserItem,
  usePeopleSelectModal,
} from '#web/modules/people/index.ts';

const toMembers = (items: readonly SelectItem[] | undefined) =>
  getSelectedMailboxes(items).map(mailBoxToPerson);

/** `pickMembers` resolves to undefined when the user cancels. */
export function useMemberPicker() {
  const { t } = useTranslation();
  const { selectPeople, modalPlaceholder: ctxHolder } = usePeopleSelectModal();

  async function pickMembers(
    present: readonly Person[],
    onChoosing?: (members: Person[] | undefined) => void,
  ): Promise<Person[] | undefined> {
    const members = present.map(personToMailBox).map(toUserItem);
    const picked = await selectPeople({
      resultBoxList: [{ id: 'members', name: t('group.add.member') }],
      defaultActiveResultBoxId: 'members',
      defaultSelectedPeople: { members },
      enablePeopleTypes: [PeopleNavKey.Directory],
      onChoosing: (people) => onChoosing?.(people && toMembers(people.members)),
    });
    return picked.isOk() ? toMembers(picked.value.members) : undefined;
  }
  return { pickMembers, ctxHolder };
}
