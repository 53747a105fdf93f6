import type { ComponentType } from 'react';
import type { VeldraIconProps } from 'veldra-next/icons';

/** Scales a design-kit icon so that its picture is as large as the kit's icons of that size. */
export function patchVeldraIcon(Icon: ComponentType<VeldraIconProps>) {
  return function ScaledVeldraIcon({ size, ...props }: VeldraIconProps & { size?: number }) {
    return <Icon {...props} size={size ? size * 1.25 : undefined} />;
  };
}
