import { CorVaneCheckbox } from 'corvane-component';
import { ContactItem, type ContactItemProps } from './ContactItem.tsx';
import { RowList, type RowListProps } from './RowList.tsx';

export type PeopleListRow = Omit<ContactItemProps, 'checkbox' | 'isHighlighted'> & { key: string };

type Profile = { displayName?: string; displayEmail: string; avatarAddr?: string };

export function toRow(profile: Profile, key: string, onOpen: (key: string) => void): PeopleListRow {
  const { displayName: name = '', displayEmail: email, avatarAddr } = profile;
  return { key, name, email, avatarAddr, onClick: () => onOpen(key) };
}

export function PeopleList({
  list,
  highlightKey,
  selectConfig,
  ...state
}: RowListProps & {
  list: readonly PeopleListRow[];
  highlightKey?: string;
  selectConfig?: { selectedKeys: readonly string[]; onSelectToggle: (key: string) => void };
}) {
  const selected = new Set(selectConfig?.selectedKeys);
  const renderRow = ({ key, ...row }: PeopleListRow) => (
    <ContactItem
      {...row}
      isHighlighted={selected.size === 0 && key === highlightKey}
      checkbox={
        selectConfig && (
          <CorVaneCheckbox
            tabIndex={-1}
            aria-label={row.name || row.email}
            checked={selected.has(key)}
            onChange={() => selectConfig.onSelectToggle(key)}
          />
        )
      }
    />
  );
  return <RowList {...state} rows={list} getKey={({ key }) => key} renderRow={renderRow} />;
}
