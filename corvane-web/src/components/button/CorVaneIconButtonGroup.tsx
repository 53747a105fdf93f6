import { CorVaneTooltip, type CorVaneTooltipProps, IconButton } from 'corvane-component';
import type { CSSProperties, MouseEvent, ReactNode } from 'react';
import { styled } from 'styled-components';

const Row = styled.div`
  display: flex;
  justify-content: flex-end;
  color: ${({ theme }) => theme.colorTextSecondary};

  > * {
    margin: 0 4px;
  }
`;

export interface IconButtonGroupItem {
  /** The tooltip and accessible name, unique within the group. */
  title: string;
  icon: ReactNode;
  disable?: boolean;
  onClick?: (event: MouseEvent) => void;
  /** "bottom" unless given. */
  tooltipPlacement?: CorVaneTooltipProps['placement'];
}

export interface CorVaneIconButtonGroupProps {
  items: IconButtonGroupItem[];
  getPopupContainer?: CorVaneTooltipProps['getPopupContainer'];
  buttonSize?: number;
  className?: string;
  style?: CSSProperties;
}

/** A row of icon buttons at the right end of its place. */
export function CorVaneIconButtonGroup({
  items,
  getPopupContainer,
  buttonSize,
  className,
  style,
}: CorVaneIconButtonGroupProps) {
  return (
    <Row className={className} style={style}>
      {items.map(({ title, icon, disable, onClick, tooltipPlacement = 'bottom' }) => (
        <CorVaneTooltip
          key={title}
          title={title}
          placement={tooltipPlacement}
          getPopupContainer={getPopupContainer}
        >
          <IconButton
            title={title}
            hasTooltip
            icon={icon}
            size={buttonSize}
            disabled={disable}
            onClick={(event) => onClick?.(event)}
          />
        </CorVaneTooltip>
      ))}
    </Row>
  );
}
