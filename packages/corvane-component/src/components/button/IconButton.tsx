import type { ComponentProps, ReactNode } from 'react';
import { styled } from 'styled-components';
import { focusRingCss } from '../styles/focusRing.ts';
import { resetNativeButtonCss } from './resetNativeButtonCss.ts';

const DefaultSize = 32;

/** The square button that `IconButton` uses, for callers that build their own. */
export const IconButtonContainer = styled.button.withConfig({
  shouldForwardProp: (property) => property !== 'size',
})<{ size?: number }>`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  flex: none;
  align-items: center;
  justify-content: center;
  width: ${({ size }) => size || DefaultSize}px;
  height: ${({ size }) => size || DefaultSize}px;
  border-radius: 6px;

  &:hover:not(:disabled) {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &:active:not(:disabled) {
    background: ${({ theme }) => theme.colorOverlayPress};
  }

  &:disabled {
    color: ${({ theme }) => theme.buttonColorDefaultDisabledText};
    cursor: not-allowed;
  }
`;

export interface IconButtonProps extends ComponentProps<'button'> {
  /** Width and height in pixels, 32 unless given. */
  size?: number;
  /** The accessible name, and the browser's own tooltip. */
  title: string;
  icon: ReactNode;
  /** Set inside a tooltip that says the title: the browser's own would stand beside it. */
  hasTooltip?: boolean;
}

/** A square button that shows an icon. */
export function IconButton({ size, title, icon, hasTooltip, ...others }: IconButtonProps) {
  return (
    <IconButtonContainer
      size={size}
      type="button"
      aria-label={title}
      title={hasTooltip ? undefined : title}
      {...others}
    >
      {icon}
    </IconButtonContainer>
  );
}

// The control library tells its own buttons by this mark and treats them alike.
IconButton.__ANT_BUTTON = true;

/** An icon button for the window's header, clickable inside the area that drags the window. */
export const HeaderIconButton = styled(IconButton)`
  -webkit-app-region: no-drag;

  &:hover:not(:disabled) {
    background: ${({ theme }) => theme.headerIconButtonHoverBackgroundColor};
  }
`;
