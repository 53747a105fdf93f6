import { IconBase, type IconProps } from './IconBase.tsx';

/** Makes a component of a drawing. Its caller's properties replace those of the drawing. */
export function createSvgIcon(
  drawing: Pick<IconProps, 'name' | 'viewBox' | 'path' | 'pathColors'>,
) {
  return function SvgIcon(props: Partial<IconProps>) {
    return <IconBase {...drawing} {...props} />;
  };
}
