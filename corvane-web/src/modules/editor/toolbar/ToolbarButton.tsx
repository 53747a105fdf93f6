import { CorVaneTooltip, focusRingCss, resetNativeButtonCss } from 'corvane-component';
import type { ComponentProps } from 'react';
import { styled } from 'styled-components';
import { keepEditorFocus } from '../popovers/panelStyles.ts';

const Button = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  box-sizing: border-box;
  display: inline-flex;
  flex: none;
  align-items: center;
  justify-content: center;
  min-width: 28px;
  height: 28px;
  padding: 0 6px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.buttonColorDefaultText};
  font-size: ${({ theme }) => theme.fontSizeS};
  white-space: nowrap;

  &:focus-visible {
    outline-offset: -2px;
  }

  &:hover:enabled,
  &[aria-expanded='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-pressed='true']:enabled {
    color: ${({ theme }) => theme.colorLinkPrimary};
    background: ${({ theme }) => theme.colorPrimary3};
  }

  &:disabled {
    color: ${({ theme }) => theme.buttonColorDefaultDisabledText};
    cursor: default;
  }
`;

export interface ToolbarButtonProps extends ComponentProps<'button'> {
  /** The accessible name and the tooltip. */
  title?: string;
  getPopupContainer?: (anchor: HTMLElement) => HTMLElement;
}

/** A button that leaves the focus and the selection in the body. */
export function ToolbarButton({ title, getPopupContainer, ...props }: ToolbarButtonProps) {
  const button = (
    <Button type="button" aria-label={title} onMouseDown={keepEditorFocus} {...props} />
  );
  if (!title) return button;
  return (
    <CorVaneTooltip
      title={title}
      placement="top"
      mouseEnterDelay={0.4}
      open={props['aria-expanded'] || props.disabled ? false : undefined}
      getPopupContainer={getPopupContainer}
    >
      {button}
    </CorVaneTooltip>
  );
}
