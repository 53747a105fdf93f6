import { Menu } from 'antd';
import { CorVaneMenuItem, LazyDropdown, SmallDownArrowLOutlinedIcon } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { ToolbarButton } from '#web/modules/editor/index.ts';

const ToolbarMenu = styled(Menu).attrs({
  // The same press of Enter would also break the line in which the user goes on writing.
  onClick: ({ domEvent }) => domEvent.preventDefault(),
})`
  &&& {
    min-width: 200px;
    max-width: 400px;
    max-height: 60vh;
    overflow-y: auto;
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

export const ToolbarMenuItem = styled(CorVaneMenuItem)`
  &&&&& {
    animation: none;
    transition: none;

    &:hover:not([aria-disabled='true']) {
      background: ${({ theme }) => theme.menuActiveItemColorBackground};
    }
  }
`;

const SelectButton = styled(ToolbarButton)`
  gap: 2px;
`;

/** A button of the editor's toolbar with a menu of `ToolbarMenuItem`s. An icon replaces its text. */
export function ToolbarMenuButton({
  label,
  icon,
  children,
}: {
  label: string;
  icon?: ReactNode;
  children: ReactNode;
}) {
  return (
    <LazyDropdown popupRender={() => <ToolbarMenu aria-label={label}>{children}</ToolbarMenu>}>
      <SelectButton aria-label={label} title={icon ? label : undefined}>
        {icon ?? (
          <>
            {label}
            <SmallDownArrowLOutlinedIcon size={12} />
          </>
        )}
      </SelectButton>
    </LazyDropdown>
  );
}
