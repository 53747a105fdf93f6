/*
 * Renders an icon from one of two drawings, picked by the wanted size, and reads back the size
 * that an icon element declares. Both directions work on props alone and measure nothing on the
 * page.
 */
import { isValidElement, type ReactElement, type ReactNode, type SVGProps } from 'react';
import { cloneViewNode, mergeRestProps } from '../props/mergeProps.ts';

const namedSizes = { normal: 20, large: 24 };
const knownSizes = [12, 16, 20, 24] as const;

export interface IconProps extends Omit<SVGProps<SVGSVGElement>, 'color'> {
  size?: keyof typeof namedSizes | number;
  color?: string;
  /** The picture for small sizes. */
  svg20: ReactElement;
  /** The picture for 24 pixels and more; the small one unless given. */
  svg24?: ReactElement;
}

export function Icon({ size = 'normal', color, svg20, svg24 = svg20, ...rest }: IconProps) {
  // "large" becomes 24 and takes the bigger drawing; 23 still takes the small one, scaled up.
  const length = typeof size === 'number' ? size : namedSizes[size];
  return cloneViewNode(length >= 24 ? svg24 : svg20, {
    width: length,
    height: length,
    ...mergeRestProps(rest, 'vlx-icon', color ? { color } : undefined),
  });
}

/**
 * Compared as strings, so 20 and "20" both match, while "20px" and the named sizes do not.
 */
const findKnownSize = (value: unknown) => knownSizes.find((size) => String(size) === String(value));

/** The size that an icon element declares. */
export function detectSize(child: ReactNode): (typeof knownSizes)[number] | 'unknown' {
  if (!isValidElement<Record<string, unknown>>(child)) return 'unknown';
  const { size, width, height } = child.props;
  const declared = findKnownSize(size);
  if (declared) return declared;
  // Width and height count for a plain svg element alone, and must be strictly equal: "16" and
  // "16" give 16, "16" and 18 give "unknown".
  return (child.type === 'svg' && width === height && findKnownSize(width)) || 'unknown';
}
