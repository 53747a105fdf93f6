/*
 * Shows the chosen items of each result box and passes removals on. Every box config becomes a
 * name, a count and a list; a single box is drawn as a column with a header, several as tabs.
 * There is no state here: the selection and the active tab come in as props, and changes leave
 * through `onPeopleRemove` and `onActiveBoxChange`.
 */
import { Tabs } from 'antd';
import { ContactOrganizationIcon } from 'corvane-component';
import { convertMailboxToDisplayString } from 'corvane-spec';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ChosenList, ChosenRow } from './ChosenList.tsx';
import { ColumnHeader, ListColumn } from './pickerLayout.ts';
import type { ResultBoxConfig, SelectedPeople, SelectItem } from './selection.ts';

/**
 * The doubled `&&` raises the specificity above that of antd's own rules. Digits of equal width
 * keep a tab from shifting when its count changes from 1 to 2, and `min-height: 0` lets the panels
 * shrink to the dialog instead of growing with their content.
 */
const BoxTabs = styled(Tabs)`
  min-width: 0;

  && .ant-tabs-nav {
    height: 40px;
    margin-bottom: 4px;
    padding: 0 8px;
  }

  && .ant-tabs-tab {
    padding: 0;
    font-variant-numeric: tabular-nums;
  }

  && > :last-child,
  && > :last-child > *,
  && [role='tabpanel'] {
    height: 100%;
    min-height: 0;
  }
`;

function PeopleItem({
  selectItem: item,
  onRemove,
}: {
  selectItem: SelectItem;
  onRemove: (item: SelectItem) => void;
}) {
  // `||` rather than `??`, because a person's name can be an empty string, and the row then shows
  // the address. Departments get no tooltip.
  const row =
    item.type === 'mail_dept'
      ? { name: item.name, icon: <ContactOrganizationIcon size={16} /> }
      : { name: item.name || item.addr, tooltip: convertMailboxToDisplayString(item) };
  return <ChosenRow {...row} onRemove={() => onRemove(item)} />;
}

/**
 * Joins id and name, as in `quayside-Operations-Quayside`. Two items with the same address and
 * name would share a key, so a box must not hold duplicates.
 */
const getRowKey = (item: SelectItem) =>
  `${item.type === 'mail_dept' ? item.mailDeptId : item.addr}-${item.name}`;

export function ResultBox({
  resultBoxList,
  selectedPeople,
  activeBoxId,
  onActiveBoxChange,
  onPeopleRemove,
}: {
  resultBoxList: readonly ResultBoxConfig[];
  selectedPeople: SelectedPeople;
  activeBoxId: string | undefined;
  onActiveBoxChange: (boxId: string) => void;
  onPeopleRemove: (boxId: string, item: SelectItem) => void;
}) {
  const { t } = useTranslation();
  const boxes = resultBoxList.map(({ id, name, maxCount }) => {
    // A box without an entry in the selection counts as empty.
    const items = selectedPeople[id] ?? [];
    // Two items give "(2/3)" in a box limited to 3, and "(2)" in one without a limit.
    const count = maxCount === undefined ? `(${items.length})` : `(${items.length}/${maxCount})`;
    const list = (
      <ChosenList
        key={id}
        items={items}
        emptyText={t('people.picker.nobody')}
        getKey={getRowKey}
        renderItem={(item) => (
          <PeopleItem selectItem={item} onRemove={() => onPeopleRemove(id, item)} />
        )}
      />
    );
    return { id, name, count, list };
  });

  const [first] = boxes;
  if (first && boxes.length === 1) {
    return (
      <ListColumn aria-label={first.name}>
        <ColumnHeader aria-live="polite">
          {first.name} <span className="desc">{first.count}</span>
        </ColumnHeader>
        {first.list}
      </ListColumn>
    );
  }
  return (
    <BoxTabs
      centered
      destroyOnHidden
      tabBarGutter={12}
      activeKey={activeBoxId}
      onChange={onActiveBoxChange}
      items={boxes.map(({ id, name, count, list }) => ({
        key: id,
        label: `${name} ${count}`,
        children: list,
      }))}
    />
  );
}
