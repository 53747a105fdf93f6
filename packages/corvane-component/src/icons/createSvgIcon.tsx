import { IconBase, type IconBaseProps } from './IconBase.tsx';

/** Renders an icon from a description; a plain function, for use inside icon components. */
export function createSvgIcon(description: IconBaseProps) {
  return <IconBase {...description} />;
}

/** Makes a component of one of the kit's own icons; what the caller passes replaces its description. */
export function createKitIcon(name: string, path: readonly string[]) {
  return function KitIcon(props: Partial<IconBaseProps>) {
    return createSvgIcon({ name, viewBox: '0 0 1024 1024', path, ...props });
  };
}
