import type { SVGProps } from 'react';
import { IconSvg } from 'veldra-next/icons';

export type IconBaseProps = Omit<SVGProps<SVGSVGElement>, 'name' | 'path'> & {
  /** The icon's name in lower case with hyphens. */
  name: string;
  viewBox: string;
  /** Path data, one path an entry. */
  path: readonly string[];
  /** Width and height in pixels. */
  size?: number;
};

/** Renders an icon from its description, in the colour of the text around it. */
export function IconBase({ name, path, size = 16, style, ...props }: IconBaseProps) {
  return (
    <IconSvg
      data-icon={name}
      width={size}
      height={size}
      fill="currentColor"
      style={{ flexShrink: 0, verticalAlign: 'middle', ...style }}
      {...props}
    >
      {path.map((data) => (
        <path key={data} d={data} />
      ))}
    </IconSvg>
  );
}
