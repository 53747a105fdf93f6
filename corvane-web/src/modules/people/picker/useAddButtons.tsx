/*
 * Builds the icon buttons that add people from a tree node to the selection. A button hands its
 * result to the caller in one of two ways: an item known at once goes to `onPeopleClick`, and a
 * pending lookup from `select` goes to `onPeopleLookup`. Conditions that rule a button out give an
 * empty array, so button groups can be joined by spreading.
 */
import {
  AddWithcircleLOutlinedIcon,
  CreateTeamSOutlinedIcon,
  EmailGroupIcon,
} from 'corvane-component';
import type { Department } from 'corvane-core-sdk';
import type { MailBox } from 'corvane-spec';
import type { IconButtonGroupItem } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type SelectItem, toUserItem } from './selection.ts';
import type { ItemLookup, useSelectAll } from './useSelectAll.ts';

export interface AddButtonOptions {
  /** Whether the picker's caller takes mail groups. */
  acceptsMailGroups: boolean;
  enableSelectDepartment: boolean;
  onPeopleClick: (item: SelectItem) => void;
  /** Gets items that are still being fetched. */
  onPeopleLookup: (lookup: ItemLookup) => void;
}

/** The buttons of the tree's nodes, which add all people of a source at once. */
export function useAddButtons(
  select: ReturnType<typeof useSelectAll>,
  { acceptsMailGroups, enableSelectDepartment, onPeopleClick, onPeopleLookup }: AddButtonOptions,
) {
  const { t } = useTranslation();

  // Takes a function rather than a promise, so that the request starts on the click and not while
  // the tree renders.
  const addAllButton = (lookUp: () => ItemLookup): IconButtonGroupItem => ({
    title: t('people.picker.addAll'),
    icon: <AddWithcircleLOutlinedIcon size={16} />,
    onClick: () => onPeopleLookup(lookUp()),
  });

  function mailGroupButtons(mailBox: MailBox | undefined): IconButtonGroupItem[] {
    if (!mailBox || !acceptsMailGroups) return [];
    const title = t('contact.label.add.department.mailgroup');
    const onClick = () => onPeopleClick(toUserItem(mailBox));
    return [{ title, icon: <EmailGroupIcon size={16} />, onClick }];
  }

  const addMembersButtons = (departmentId: string, hasUsers: boolean) =>
    hasUsers ? [addAllButton(() => select.selectAllContactOfDepartment(departmentId))] : [];

  // The order is mail group, department, members. With a `groupEmail`, `enableSelectDepartment`
  // false and `hasUsers` true, the result is two buttons: the mail group and "add all".
  function departmentButtons(department: Department): IconButtonGroupItem[] {
    const { id, name, groupEmail, hasUsers } = department;
    const addDepartment = {
      title: t('misctext.add.department'),
      icon: <CreateTeamSOutlinedIcon size={16} />,
      onClick: () => onPeopleLookup(select.selectDepartment(department)),
    };
    return [
      ...mailGroupButtons(groupEmail ? { addr: groupEmail, name } : undefined),
      ...(enableSelectDepartment ? [addDepartment] : []),
      ...addMembersButtons(id, hasUsers),
    ];
  }

  return { addAllButton, mailGroupButtons, addMembersButtons, departmentButtons };
}
