import { type CorVaneMenuProps, Dropdown, SmallDownArrowLOutlinedIcon } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import type { AiMenuItem } from './menuItems.tsx';
import { PlainButton } from './panelStyles.ts';

const Icon = styled.span`
  display: inline-flex;
  align-items: center;
  justify-content: center;
  width: 16px;
`;

const toEntries = (items: readonly AiMenuItem[]): NonNullable<CorVaneMenuProps['items']> =>
  items.map(({ children, popupClassName, icon, ...item }) => {
    // The menu spaces an element, which it gives a class name.
    const entry = { ...item, icon: icon && <Icon>{icon}</Icon> };
    return children ? { ...entry, popupClassName, children: toEntries(children) } : entry;
  });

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
