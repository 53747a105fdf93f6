/*
 * Shows who may use a template besides the current user, and lets entries be added through the
 * people picker or removed after a question. The parent owns the items: each change goes to
 * `onChange` as a full new list, and only the ticks are kept here, as keys. The current user is
 * put in front of the items for display, with a checked, disabled box and no remove button.
 */
import {
  CloseIcon,
  CorVaneCheckbox,
  CorVaneOverflowTooltipText,
  IconButton,
  useSelection,
} from 'corvane-component';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleNavKey, usePeopleSelectModal } from '#web/modules/people/index.ts';
import { listNames } from '#web/utils/strings.ts';
import { Secondary } from '../pageParts.tsx';
import { keyOf, type PermissionItem } from './scopes.ts';

/**
 * The zero minimum height lets the list shrink inside its flex parent, so that it scrolls instead
 * of pushing the footer away. The doubled `&&` raises the specificity of the label rules above
 * that of a single class.
 */
const List = styled.ul`
  min-height: 0;
  margin: 0;
  padding: 4px 0;
  overflow-y: auto;
  border: 1px solid ${({ theme }) => theme.colorLineLight};
  border-radius: ${({ theme }) => theme.radiusPrimary};

  > li {
    display: grid;
    grid-template-columns: minmax(0, 1fr) auto;
    align-items: center;
    height: 48px;
    padding: 0 8px 0 16px;
  }

  && label {
    gap: 12px;
    color: inherit;

    > span {
      min-width: 0;
    }
  }

  ${Secondary} {
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

interface PermissionItemListProps {
  /** Always listed first, and can't be removed. */
  currentUser: PermissionItem;
  /**
   * Expected without the current user, who would otherwise appear twice under the same React key.
   */
  items: readonly PermissionItem[];
  onChange: (items: PermissionItem[]) => void;
}

export function PermissionItemList({ currentUser, items, onChange }: PermissionItemListProps) {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const { selectPeople, modalPlaceholder } = usePeopleSelectModal();
  const ticked = useSelection<string>();
  // Ticks are matched against the present items, so the key of an entry that has left the list
  // counts for nothing.
  const tickedItems = items.filter((item) => ticked.list.includes(keyOf(item)));

  async function pick() {
    // The picker has its own entry types, so the present items are translated for it and start out
    // selected. Its answer replaces the whole list: an item left out here would be lost on OK.
    const selected = items.map(({ name, ...item }) =>
      item.type === 'person'
        ? { type: 'mail_user' as const, name, addr: item.email }
        : { type: 'mail_dept' as const, name, mailDeptId: item.id },
    );
    const picked = await selectPeople({
      resultBoxList: [{ id: 'selected', name: t('misctext.selected') }],
      defaultSelectedPeople: { selected },
      enablePeopleTypes: [PeopleNavKey.Directory],
      enableSelectDepartment: true,
    });
    // A failed pick, or one without a `selected` list, changes nothing. An empty list does pass,
    // as an empty array is truthy, and clears the items.
    if (picked.isErr() || !picked.value.selected) return;
    const chosen = picked.value.selected.map(
      (entry): PermissionItem =>
        entry.type === 'mail_user'
          ? { type: 'person', name: entry.name ?? '', email: entry.addr }
          : { type: 'department', name: entry.name, id: entry.mailDeptId },
    );
    // The user can pick themselves in the directory. They are compared by key, since the picked
    // entries are new objects that are never identical to `currentUser`.
    onChange(chosen.filter((item) => keyOf(item) !== keyOf(currentUser)));
  }

  // Entries are compared by identity, which works because both callers pass objects taken from
  // `items`.
  async function remove(removed: readonly PermissionItem[]) {
    const { isConfirmed } = await confirm({
      title: t('template.permission.remove.title'),
      content: t('template.permission.remove.content', { names: listNames(removed) }),
      okText: t('misctext.remove'),
    });
    if (!isConfirmed) return;
    // Clears the ticks also when a single entry goes through its own button, so no removed key
    // stays ticked. A cancelled question leaves them as they are.
    ticked.removeAll();
    onChange(items.filter((item) => !removed.includes(item)));
  }

  return (
    <>
      <div style={{ display: 'flex', gap: 8 }}>
        <CorVaneButton onClick={pick}>{t('template.permission.add')}</CorVaneButton>
        {tickedItems.length > 0 && (
          <CorVaneButton type="text" onClick={() => remove(tickedItems)}>
            {t('template.permission.remove.ticked')}
          </CorVaneButton>
        )}
      </div>
      <List aria-label={t('template.permission.partial')}>
        {[currentUser, ...items].map((item) => (
          <li key={keyOf(item)}>
            <CorVaneCheckbox
              value={keyOf(item)}
              disabled={item === currentUser}
              checked={item === currentUser || tickedItems.includes(item)}
              onChange={() => ticked.toggle(keyOf(item))}
            >
              <CorVaneOverflowTooltipText>
                {item === currentUser
                  ? t('template.permission.you', { name: item.name })
                  : item.name}
              </CorVaneOverflowTooltipText>
              {item.type === 'person' && <Secondary>{item.email}</Secondary>}
            </CorVaneCheckbox>
            {item !== currentUser && (
              <IconButton
                title={t('template.permission.remove', { name: item.name })}
                icon={<CloseIcon size={16} />}
                onClick={() => remove([item])}
              />
            )}
          </li>
        ))}
      </List>
      {modalPlaceholder}
    </>
  );
}
