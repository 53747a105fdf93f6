import type { MenuProps } from 'antd';
import { CorVaneTooltip, HeaderIconButton, LazyDropdown, LazyPopup } from 'corvane-component';
import { type ReactElement, type ReactNode, useState } from 'react';
import { styled } from 'styled-components';

/** One entrance of the header. */
export type FunctionalItem = {
  key: string;
  /** 16 pixels wide. */
  icon: ReactNode;
  title: string;
  onClick?: () => void;
  showRedDot?: boolean;
  /** Turns the dot into a badge. */
  redDotDisplayText?: string;
  menu?: MenuProps['items'];
  onMenuOpenChange?: (openKeys: readonly string[]) => void;
  /** The drawer or modal that the entrance owns. */
  ctxHolder?: ReactNode;
  /** Whether that drawer is open; the next click closes it. */
  isOpen?: boolean;
  /** Anchors a popover to the entrance. */
  wrapper?: (entrance: ReactElement) => ReactElement;
  /** A tag shows its title instead of its icon. */
  type?: 'button' | 'tag';
};

/** A plain dot when it is empty. */
export const RedBadge = styled.span`
  display: inline-block;
  box-sizing: border-box;
  min-width: 15px;
  padding: 0 4px;
  border-radius: 8px;
  color: white;
  background: color-mix(in srgb, ${({ theme }) => theme.colorError} 80%, black);
  font-size: 10px;
  font-weight: 600;
  line-height: 15px;
  text-align: center;

  &:empty {
    min-width: 7px;
    height: 7px;
    margin: 4px;
    padding: 0;
    background: ${({ theme }) => theme.colorError};
  }
`;

const Button = styled(HeaderIconButton)<{ $hasText?: boolean }>`
  position: relative;
  gap: 8px;
  width: auto;
  padding: 0 ${({ $hasText }) => ($hasText ? 12 : 7)}px;
  color: inherit;

  ${RedBadge} {
    position: absolute;
    top: 0;
    right: 0;
  }
`;

const Tag = styled(Button)`
  height: 24px;
  margin-right: 4px;
  padding: 0 10px;
  border-radius: 12px;
  color: ${({ theme }) => theme.headerTagColor};
  background: ${({ theme }) => theme.headerTagBackgroundColor};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-weight: 500;

  &:hover:not(:disabled) {
    background: ${({ theme }) => theme.headerTagBackgroundHoverColor};
  }
`;

export function HeaderFunctionalItem({
  title,
  icon,
  onClick,
  showRedDot,
  redDotDisplayText,
  menu,
  wrapper = (entrance) => entrance,
  type,
  showText,
  isMeasuring,
  isOpen,
  onOpenChange,
}: Omit<FunctionalItem, 'key' | 'ctxHolder' | 'onMenuOpenChange'> & {
  showText?: boolean;
  /** This copy is hidden and exists only to be measured. */
  isMeasuring?: boolean;
  onOpenChange?: (isOpen: boolean) => void;
}) {
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  if (type === 'tag') {
    const tag = <Tag hasTooltip title={title} icon={title} onClick={onClick} />;
    if (isMeasuring) return tag;
    return (
      <span role="alert" style={{ display: 'flex' }}>
        {wrapper(tag)}
      </span>
    );
  }

  const button = wrapper(
    <Button
      hasTooltip
      $hasText={showText || isMeasuring}
      title={title}
      data-red-dot={showRedDot}
      aria-description={showRedDot ? redDotDisplayText : undefined}
      aria-expanded={isOpen}
      onClick={onClick}
      icon={
        <>
          {icon}
          {showText && title}
          {showRedDot && <RedBadge>{redDotDisplayText}</RedBadge>}
        </>
      }
    />,
  );
  return (
    <LazyPopup
      opensOn="hover"
      renderPopup={(anchor) => (
        <CorVaneTooltip title={showText || isMenuOpen ? undefined : title} placement="bottom">
          {anchor}
        </CorVaneTooltip>
      )}
    >
      <span style={{ display: 'flex' }}>
        {menu ? (
          <LazyDropdown
            destroyOnHidden
            placement="bottomLeft"
            menu={() => ({ items: menu })}
            onOpenChange={(isOpen) => {
              setIsMenuOpen(isOpen);
              onOpenChange?.(isOpen);
            }}
          >
            {button}
          </LazyDropdown>
        ) : (
          button
        )}
      </span>
    </LazyPopup>
  );
}
