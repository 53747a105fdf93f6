import {
  CorVaneTooltip,
  focusRingCss,
  RightArrowIcon,
  resetNativeButtonCss,
} from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { WithoutArrowPopover } from '#web/components/index.ts';

const Entry = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  position: relative;
  display: grid;
  flex: none;
  place-items: center;
  width: 40px;
  height: 36px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextSecondary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-current='true'] {
    background: ${({ theme }) => theme.colorBackgroundCheckedDefault};
    color: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

const Dot = styled.span`
  position: absolute;
  inset: 6px 7px auto auto;
  width: 6px;
  height: 6px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorError};
`;

const Arrow = styled.span`
  position: absolute;
  right: 2px;
  display: flex;
`;

export interface CollapsedMailNavItemProps {
  icon: ReactNode;
  title: string;
  selected?: boolean;
  showRedDot?: boolean;
  onClick?: () => void;
  popoverContent?: () => ReactNode;
  popoverOpen?: boolean;
  onPopoverOpenChange?: (isOpen: boolean) => void;
}

export function CollapsedMailNavItem(props: CollapsedMailNavItemProps) {
  const { title, popoverContent, popoverOpen } = props;
  const entry = (
    <CorVaneTooltip title={popoverOpen ? undefined : title} placement="right">
      <Entry
        type="button"
        aria-label={title}
        aria-current={props.selected}
        aria-expanded={popoverContent && popoverOpen}
        onClick={props.onClick}
      >
        {props.icon}
        {props.showRedDot && <Dot />}
        {popoverContent && (
          <Arrow>
            <RightArrowIcon size={8} />
          </Arrow>
        )}
      </Entry>
    </CorVaneTooltip>
  );
  if (!popoverContent) return entry;
  return (
    <WithoutArrowPopover
      destroyOnHidden
      trigger="click"
      placement="right"
      content={popoverContent}
      open={popoverOpen}
      onOpenChange={props.onPopoverOpenChange}
    >
      <div>{entry}</div>
    </WithoutArrowPopover>
  );
}
