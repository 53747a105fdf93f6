import { type CorVaneMenuProps, Dropdown, SmallDownArrowLOutlinedIcon } from 'corvane-component';
import type { ReactNode } from 'react';
import type { AiMenuItem } from './menuItems.tsx';
import { PlainButton } from './panelStyles.ts';

const toEntries = (items: readonly AiMenuItem[]): NonNullable<CorVaneMenuProps['items']> =>
  items.map(({ children, popupClassName, ...item }) =>
    children ? { ...item, popupClassName, children: toEntries(children) } : item,
  );

/** A button of the panel that opens a menu. */
export function PanelMenu({
  items,
  disabled,
  children,
}: {
  items: AiMenuItem[];
  disabled?: boolean;
  children: ReactNode;
}) {
  return (
    <Dropdown
      trigger={['click']}
      disabled={disabled}
      menu={{ items: toEntries(items), style: { maxHeight: 320, overflowY: 'auto' } }}
    >
      <PlainButton disabled={disabled}>
        {children}
        <SmallDownArrowLOutlinedIcon size={16} />
      </PlainButton>
    </Dropdown>
  );
}
