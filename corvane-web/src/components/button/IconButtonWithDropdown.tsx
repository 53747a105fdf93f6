import {
  type CorVaneMenuProps,
  CorVaneTooltip,
  DownArrowIcon,
  Dropdown,
  type DropdownProps,
  IconButtonContainer,
  useFocusAfterChoice,
} from 'corvane-component';
import {
  type ComponentProps,
  cloneElement,
  type MouseEventHandler,
  type ReactElement,
  type ReactNode,
} from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Container = styled.div`
  display: inline-flex;
  flex: none;
  color: ${({ theme }) => theme.buttonColorDefaultText};
`;

const Part = styled(IconButtonContainer)`
  gap: 4px;
  font-size: ${({ theme }) => theme.fontSizeM};
  white-space: nowrap;

  &.ant-dropdown-open {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const MainPart = styled(Part)<{ size: number; $hasLabel: boolean }>`
  width: auto;
  min-width: ${({ size }) => size}px;
  padding: 0 ${({ $hasLabel }) => ($hasLabel ? 8 : 0)}px;
`;

const ArrowPart = styled(Part)<{ $hasLabel: boolean }>`
  width: ${({ $hasLabel }) => ($hasLabel ? 20 : 16)}px;
`;

export interface IconButtonWithDropdownProps extends Omit<ComponentProps<'div'>, 'onClick'> {
  /** Height in pixels, and the width of the main part while it has no label. */
  size?: number;
  title: string;
  icon: ReactNode;
  label?: ReactNode;
  /** The menu behind the arrow; without it there is no arrow. */
  dropdown?: ReactElement<Pick<CorVaneMenuProps, 'onClick'>>;
  /** Disables the main part only. */
  disabled?: boolean;
  onClick?: MouseEventHandler;
  dropdownPlacement?: DropdownProps['placement'];
}

/** A button with an arrow beside it that opens a menu of related actions. */
export function IconButtonWithDropdown({
  size = 32,
  title,
  icon,
  label,
  dropdown,
  disabled = false,
  onClick,
  dropdownPlacement = 'bottomLeft',
  ...others
}: IconButtonWithDropdownProps) {
  const { t } = useTranslation();
  const { rememberFocus, returnFocus } = useFocusAfterChoice();
  const menu =
    dropdown &&
    cloneElement(dropdown, {
      onClick: (info) => {
        dropdown.props.onClick?.(info);
        returnFocus(info);
      },
    });
  const look = { size, $hasLabel: Boolean(label) };
  return (
    <Container {...others}>
      <CorVaneTooltip title={title} placement="bottom">
        <MainPart {...look} type="button" aria-label={title} disabled={disabled} onClick={onClick}>
          {icon}
          {label}
        </MainPart>
      </CorVaneTooltip>
      {menu && (
        <Dropdown
          popupRender={() => menu}
          onOpenChange={(isOpen) => {
            if (isOpen) rememberFocus();
          }}
          trigger={['click']}
          placement={dropdownPlacement}
        >
          <ArrowPart {...look} type="button" aria-label={t('misctext.more')} aria-haspopup="menu">
            <DownArrowIcon size={12} />
          </ArrowPart>
        </Dropdown>
      )}
    </Container>
  );
}
