/*
 * Wraps the select modal for callers that need one flat list of people. Present people are
 * converted to select items on the way in, and the chosen items are converted back on the way out.
 */
import { type Person, personToMailBox } from 'corvane-spec';
import type { PeopleNavKey } from '../peopleNavigation.ts';
import { getSelectedPeople, toUserItem } from './selection.ts';
import { usePeopleSelectModal } from './usePeopleSelectModal.tsx';

/** The picker for a single list of people. `pickPeople` resolves to undefined when the user cancels. */
export function usePeoplePicker(listName: string, enablePeopleTypes?: readonly PeopleNavKey[]) {
  const { selectPeople, modalPlaceholder } = usePeopleSelectModal();

  async function pickPeople(
    present: readonly Person[] = [],
    onChoosing?: (people: Person[] | undefined) => void,
  ): Promise<Person[] | undefined> {
    // The box id `people` must match the key in `defaultSelectedPeople` and the one read from the
    // result.
    const picked = await selectPeople({
      resultBoxList: [{ id: 'people', name: listName }],
      defaultSelectedPeople: { people: present.map(personToMailBox).map(toUserItem) },
      enablePeopleTypes,
      onChoosing: (boxes) => onChoosing?.(boxes && getSelectedPeople(boxes.people)),
    });
    // Confirming an empty selection goes through `getSelectedPeople`; undefined is kept for a
    // result that is not Ok.
    return picked.isOk() ? getSelectedPeople(picked.value.people) : undefined;
  }
  return { pickPeople, modalPlaceholder };
}
