import Dialog from '@rc-component/dialog';
import type { CSSProperties, ReactNode } from 'react';
import { createGlobalStyle } from 'styled-components';
import { Button } from '../controls/Button.tsx';
import { TemplateCloseNormal } from '../icons/icons.ts';
import { theme } from '../theme/theme.ts';
import { useT } from '../utils/getT.ts';

export interface ModalProps {
  visible?: boolean;
  title?: ReactNode;
  /** In pixels, or any length; 520 when it is missing. */
  width?: number | string;
  onOk?: () => void;
  /** Also called by Escape, the close button and a click beside the dialog. */
  onCancel?: () => void;
  okText?: ReactNode;
  cancelText?: ReactNode;
  /** The work of OK goes on. */
  confirmLoading?: boolean;
  /** In place of the buttons; null for none. */
  footer?: ReactNode;
  mask?: boolean;
  maskClosable?: boolean;
  closable?: boolean;
  zIndex?: number;
  className?: string;
  style?: CSSProperties;
  getContainer?: (() => HTMLElement) | false;
  children?: ReactNode;
}

/**
 * The class names are those that Dialog derives from `prefixCls`, so both must change together.
 * The header's right margin keeps the title clear of the close button: 24px of padding and 32px of
 * margin make 56px, while the button takes 16px + 28px = 44px.
 */
const ModalStyle = createGlobalStyle`
  .vl-modal-mask,
  .vl-modal-wrap {
    position: fixed;
    inset: 0;
  }

  .vl-modal-mask {
    background: ${theme.mask};
  }

  .vl-modal-mask-hidden {
    display: none;
  }

  .vl-modal-wrap {
    overflow: auto;
  }

  .vl-modal {
    position: relative;
    box-sizing: border-box;
    max-width: calc(100vw - 32px);
    margin: 15vh auto 32px;
    outline: none;
    color: ${theme.text};
    font-size: 14px;
    line-height: 22px;
  }

  .vl-modal-container {
    position: relative;
    padding: 20px 24px;
    border-radius: 8px;
    background: ${theme.background};
    box-shadow: 0 8px 32px rgba(0, 0, 0, 0.2);
  }

  .vl-modal-header {
    margin: 0 32px 12px 0;
    font-size: 16px;
    font-weight: 500;
  }

  .vl-modal-title {
    display: flex;
    align-items: center;
    gap: 8px;
  }

  .vl-modal-body {
    overflow-wrap: anywhere;
  }

  .vl-modal-close {
    position: absolute;
    top: 16px;
    right: 16px;
    display: grid;
    place-items: center;
    width: 28px;
    height: 28px;
    padding: 0;
    border: 0;
    border-radius: 4px;
    color: ${theme.secondaryText};
    background: none;
    font-size: 20px;
    cursor: pointer;

    &:hover {
      background: ${theme.hoverFill};
    }

    &:focus-visible {
      outline: 2px solid ${theme.primaryColor};
    }

    path {
      fill: currentColor;
    }
  }

  .vl-modal-footer {
    display: flex;
    justify-content: flex-end;
    gap: 8px;
    margin-top: 20px;
  }
`;

export function ModalFrame({
  visible,
  width = 520,
  onOk,
  onCancel,
  okText,
  cancelText,
  confirmLoading = false,
  footer,
  closable = true,
  zIndex = 1000,
  children,
  ...others
}: ModalProps) {
  const t = useT();
  // `??` falls back only for null and undefined, so an empty string gives an empty button.
  // `confirmLoading` blocks OK alone; Cancel goes on working.
  const buttons = (
    <>
      <Button onClick={onCancel}>{cancelText ?? t('cancel')}</Button>
      <Button kind="primary" disabled={confirmLoading} onClick={onOk}>
        {okText ?? t('ok')}
      </Button>
    </>
  );
  // The remaining properties, such as `title` and `maskClosable`, are spread first, so the ones
  // set here win. A null footer differs from a missing one: null removes the buttons, undefined
  // brings the default pair.
  return (
    <>
      <ModalStyle />
      <Dialog
        {...others}
        prefixCls="vl-modal"
        visible={visible}
        width={width}
        zIndex={zIndex}
        onClose={() => onCancel?.()}
        closable={
          closable && { closeIcon: <TemplateCloseNormal aria-hidden />, 'aria-label': t('close') }
        }
        footer={footer === undefined ? buttons : footer}
      >
        {children}
      </Dialog>
    </>
  );
}
