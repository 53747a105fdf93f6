/*
 * Builds the data for a menu that sorts the mail list: one radio entry for each sort field and,
 * below a divider, one for each order of the active field. getMenu makes its entries through
 * radioItem, which hands them on to createChoiceItem and collects the keys of the checked ones.
 * The sort itself is not kept here: it comes in as activeSort, and a choice goes out through
 * changeSortByValue.
 */
import { CheckLOutlinedIcon, type DropdownProps } from 'corvane-component';
import type { ReactNode, SyntheticEvent } from 'react';
import { styled } from 'styled-components';
import type { SortOption, SortValue } from '../sortOptions.ts';

export type MenuEntries = NonNullable<NonNullable<DropdownProps['menu']>['items']>;

const Label = styled.span`
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 24px;
  min-width: 148px;
`;

/** A menu entry's label, with a check mark while it is active. */
function MenuItem({ label, isActive }: { label: ReactNode; isActive: boolean }) {
  return (
    <Label>
      {label}
      {isActive && <CheckLOutlinedIcon size={16} />}
    </Label>
  );
}

export function createChoiceItem(
  key: string,
  label: ReactNode,
  isActive: boolean,
  onChoose: (event: SyntheticEvent) => void,
  role: 'menuitemradio' | 'menuitemcheckbox' = 'menuitemradio',
) {
  return {
    key,
    label: <MenuItem label={label} isActive={isActive} />,
    role,
    'aria-checked': isActive,
    onClick: ({ domEvent }: { domEvent: SyntheticEvent }) => onChoose(domEvent),
  };
}

/** The sort fields, and the orders of the active field. */
export function getMenu({
  sortOptions,
  activeSort,
  changeSortByValue,
}: {
  sortOptions: readonly SortOption[];
  activeSort: SortValue | undefined;
  changeSortByValue?: (value: SortValue, flags?: { preventSubMenuClose: boolean }) => void;
}) {
  const selectedKeys: string[] = [];
  // Fills selectedKeys as a side effect, so the keys are complete only once both fields and orders
  // have been mapped.
  function radioItem(key: string, label: string, isChecked: boolean, choose: () => void) {
    if (isChecked) selectedKeys.push(key);
    return createChoiceItem(key, label, isChecked, (event) => {
      event.preventDefault();
      event.stopPropagation();
      choose();
    });
  }

  // Undefined without a sort, or if its field is not offered. Then no field is checked, and
  // divider and orders are left out.
  const active = sortOptions.find(({ sortByValue }) => sortByValue === activeSort?.sortByValue);
  const fields = sortOptions.map((option) =>
    radioItem(option.sortByValue, option.sortByLabel, option === active, () => {
      const { sortByValue, sortOrderOptions } = option;
      // A chosen field starts with its first order, or with 'desc' if it has none. Choosing the
      // active field again goes back to that order, too.
      const sortOrderValue = sortOrderOptions[0]?.sortOrderValue ?? 'desc';
      changeSortByValue?.({ sortByValue, sortOrderValue }, { preventSubMenuClose: true });
    }),
  );
  const orders = active?.sortOrderOptions.map(({ sortOrderValue, sortOrderLabel }) =>
    radioItem(sortOrderValue, sortOrderLabel, sortOrderValue === activeSort?.sortOrderValue, () =>
      changeSortByValue?.({ sortByValue: active.sortByValue, sortOrderValue }),
    ),
  );
  const items: MenuEntries = orders ? [...fields, { type: 'divider' }, ...orders] : fields;
  return { items, selectedKeys };
}
