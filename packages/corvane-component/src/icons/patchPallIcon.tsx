import type { ComponentProps, ComponentType } from 'react';
import styled from 'styled-components';
import { IconCommon } from './IconCommon.ts';

const SizedBox = styled(IconCommon)<{ $size: number }>`
  svg {
    width: ${({ $size }) => $size}px;
    height: ${({ $size }) => $size}px;
  }
`;

export type PallIconProps = ComponentProps<'span'> & {
  /** Width and height in pixels. */
  size?: number;
};

/** Makes the sized form of a set icon; everything but the size goes to the box around it. */
export function patchPallIcon(Icon: ComponentType) {
  return function PallIcon({ size = 12, ...props }: PallIconProps) {
    return (
      <SizedBox $size={size} {...props}>
        <Icon />
      </SizedBox>
    );
  };
}
