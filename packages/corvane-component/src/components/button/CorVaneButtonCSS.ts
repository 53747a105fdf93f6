import { css } from 'styled-components';
import { focusRingCss } from '../styles/focusRing.ts';

/**
 * The look of the kit's button. It reads the type, size and state from the control library's own
 * class names, so that the library's buttons get it too where only a class can be given.
 */
export const CorVaneButtonCSS = css`
  && {
    --button-text: ${({ theme }) => theme.buttonColorDefaultText};
    --button-line: ${({ theme }) => theme.colorBorderPrimary};
    --button-fill: transparent;
    --button-fill-hover: ${({ theme }) => theme.buttonColorDefaultHoverBackground};
    --button-fill-press: ${({ theme }) => theme.buttonColorDefaultActiveBackground};
    display: inline-flex;
    flex: none;
    align-items: center;
    justify-content: center;
    gap: 4px;
    min-width: 72px;
    height: 32px;
    padding: 0 12px;
    border: 1px solid var(--button-line);
    border-radius: ${({ theme }) => theme.radiusSecondary};
    background: var(--button-fill);
    box-shadow: none;
    color: var(--button-text);
    font-size: ${({ theme }) => theme.fontSizeM};
    font-weight: 500;
    line-height: 20px;
    white-space: nowrap;
    cursor: pointer;
    ${focusRingCss}
  }

  &&:not(:disabled):not(.ant-btn-disabled):hover {
    border-color: var(--button-line);
    background: var(--button-fill-hover);
    color: var(--button-text);
  }

  &&:not(:disabled):not(.ant-btn-disabled):active {
    border-color: var(--button-line);
    background: var(--button-fill-press);
    color: var(--button-text);
  }

  &&.ant-btn-sm {
    min-width: 0;
    height: 24px;
    padding: 0 8px;
    border-radius: ${({ theme }) => theme.radiusTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
    line-height: 16px;
  }

  &&.ant-btn-icon-only {
    min-width: 0;
    aspect-ratio: 1;
    padding: 0;
  }

  &&.ant-btn-dangerous {
    --button-text: ${({ theme }) => theme.colorTextError};
  }

  &&.ant-btn-text,
  &&.ant-btn-link {
    --button-line: transparent;
    min-width: 0;
    padding: 0 8px;
  }

  &&.ant-btn-link:not(.ant-btn-dangerous):not(:disabled) {
    --button-text: ${({ theme }) => theme.colorTextLink};
  }

  &&.ant-btn-primary {
    --button-text: #fff;
    --button-line: transparent;
    --button-fill: ${({ theme }) => theme.colorPrimary};
    --button-fill-hover: ${({ theme }) => theme.colorPrimaryHover};
    --button-fill-press: ${({ theme }) => theme.colorPrimaryActive};
  }

  /* The error text colour reads well on the page, so the page's colour reads well on it. */
  &&.ant-btn-primary.ant-btn-dangerous {
    --button-text: ${({ theme }) => theme.colorBackgroundContainer};
    --button-fill: ${({ theme }) => theme.colorTextError};
    --button-fill-hover: color-mix(in srgb, ${({ theme }) => theme.colorTextError} 92%, black);
    --button-fill-press: color-mix(in srgb, ${({ theme }) => theme.colorTextError} 84%, black);
  }

  /* The spinner says enough; a paler text would be hard to read. */
  &&.ant-btn-loading {
    opacity: 1;
  }

  &&:disabled,
  &&.ant-btn-disabled {
    --button-text: ${({ theme }) => theme.buttonColorDefaultDisabledText};
    cursor: not-allowed;
  }

  &&.ant-btn-dangerous:disabled {
    --button-text: ${({ theme }) => theme.buttonColorDangerDisabledText};
  }

  &&.ant-btn-primary:disabled {
    --button-fill: ${({ theme }) => theme.buttonColorDefaultHoverBackground};
    --button-text: ${({ theme }) => theme.buttonColorDefaultDisabledText};
  }
`;
