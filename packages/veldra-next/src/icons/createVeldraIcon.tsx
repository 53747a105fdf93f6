/*
 * Builds icon components from a single path, drawn in the surrounding text colour. The caller's
 * properties are spread last, so they replace the default class name, width and height.
 */
import { type SVGProps, useId } from 'react';
import { IconSvg } from './IconSvg.tsx';

export type VeldraIconProps = SVGProps<SVGSVGElement> & {
  /** Width and height in pixels; 20 when it is missing. */
  size?: number | string;
};

/** Makes an icon of the design kit's 20-unit set. */
export function createVeldraIcon(className: string, path: string, { isClipped = false } = {}) {
  return function VeldraIcon(props: VeldraIconProps) {
    // Size 16 scales the 20-unit drawing by 0.8; a size that isn't a number gives 20.
    const length = typeof props.size === 'number' ? props.size : 20;
    // A `url(#id)` is looked up in the whole document, so each icon needs its own id.
    const clipId = useId();
    const shape = <path d={path} fill="currentColor" fillOpacity={0.94} />;
    return (
      <IconSvg
        className={className}
        width={length}
        height={length}
        fill="none"
        viewBox="0 0 20 20"
        {...props}
      >
        {isClipped ? (
          <>
            <clipPath id={clipId}>
              <rect width={20} height={20} />
            </clipPath>
            <g clipPath={`url(#${clipId})`}>{shape}</g>
          </>
        ) : (
          shape
        )}
      </IconSvg>
    );
  };
}
