/*
 * Draws an icon as an SVG inside a span. The span carries the label, the class names and the
 * remaining attributes, while the mouse handlers, the spinning and the rotation go to the SVG,
 * which is hidden from assistive technology. A title wraps both in a tooltip.
 */
import type { CSSProperties, HTMLAttributes, MouseEventHandler } from 'react';
import { keyframes, styled } from 'styled-components';
import { IconSvg } from 'veldra-next/icons';
import { Tooltip } from '../popups/Tooltip.tsx';

export interface IconProps
  extends Omit<HTMLAttributes<HTMLSpanElement>, 'onClick' | 'onMouseDown' | 'style'> {
  /** Also what assistive technology calls the icon. */
  name: string;
  /**
   * A single string takes the text colour. The paths of a list must differ, since each serves as
   * its own React key.
   */
  path: string | readonly string[];
  /** The fill of each path of a list. */
  pathColors?: readonly (string | undefined)[];
  viewBox: string;
  onClick?: MouseEventHandler<SVGSVGElement>;
  onMouseDown?: MouseEventHandler<SVGSVGElement>;
  /**
   * An icon named `loading` spins even without this.
   */
  spin?: boolean;
  style?: CSSProperties;
  /** In degrees. */
  rotate?: number;
  /** Shown as a tooltip. */
  title?: string;
  testid?: string;
}

/**
 * Animates `rotate` and not `transform`, so spinning doesn't replace the angle that `IconBase`
 * sets.
 */
const spin = keyframes`
  to {
    rotate: 1turn;
  }
`;

const Frame = styled.span`
  display: inline-flex;
  align-items: center;
  line-height: 0;

  .vlicon-spin {
    animation: ${spin} 1s linear infinite;
  }
`;

const drawingProps = {
  width: '1em',
  height: '1em',
  fill: 'currentColor',
  focusable: false,
  'aria-hidden': true,
} as const;

/**
 * With `onClick`, the default `tabIndex` of -1 lets scripts focus the icon but keeps it out of the
 * Tab order. A caller's `role` or `aria-label` in `others` replaces the one set here.
 */
export function IconBase({
  name,
  path,
  pathColors = [],
  viewBox,
  className = '',
  onClick,
  onMouseDown,
  spin = false,
  style,
  rotate,
  tabIndex = onClick && -1,
  title,
  testid,
  ...others
}: IconProps) {
  // An angle of 0 sets no transform. A `transform` in `style` replaces this one, because `style`
  // is spread last.
  const transform = rotate ? `rotate(${rotate}deg)` : undefined;
  const icon = (
    <Frame
      role="img"
      aria-label={name}
      data-testid={testid && `Icon_${testid}`}
      {...others}
      tabIndex={tabIndex}
      className={`vlicon vlicon-${name} ${className}`}
    >
      <IconSvg
        {...drawingProps}
        viewBox={viewBox}
        className={spin || name === 'loading' ? 'vlicon-spin' : undefined}
        onClick={onClick}
        onMouseDown={onMouseDown}
        style={{ ...(transform && { msTransform: transform, transform }), ...style }}
      >
        {typeof path === 'string' ? (
          <path d={path} />
        ) : (
          path.map((data, index) => (
            <path key={data} d={data} fill={pathColors[index] || 'inherit'} />
          ))
        )}
      </IconSvg>
    </Frame>
  );
  return title ? <Tooltip title={title}>{icon}</Tooltip> : icon;
}
