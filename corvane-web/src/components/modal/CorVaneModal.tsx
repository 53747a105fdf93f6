import { type ButtonProps, Modal, type ModalProps } from 'antd';
import { CloseIcon, CorVaneButton } from 'corvane-component';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { DialogFocus } from './DialogFocus.tsx';
import { designSpecModalMaskStyle } from './designSpec.tsx';
import { dialogFocusProps } from './dialogFocusProps.ts';

const widths = { S: 480, M: 640, L: 880 };

const Dialog = styled(Modal)`
  .ant-modal-container {
    display: flex;
    flex-direction: column;
    padding: 0;
  }

  .ant-modal-header {
    flex: none;
    margin: 0;
    padding: 16px 56px 12px 24px;
    background: none;
  }

  .ant-modal-body {
    flex-grow: 1;
    min-height: 0;
    overflow-y: auto;
    padding: 4px 24px 20px;
  }

  .ant-modal-body:focus-visible {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: -2px;
  }

  .ant-modal-footer {
    flex: none;
    margin: 0;
    padding: 12px 24px;
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  }
`;

const Footer = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  text-align: start;
`;

const FooterLeading = styled.div`
  flex: 1;
  min-width: 0;
`;

export interface CorVaneModalProps {
  /** Or the width in pixels. */
  size?: keyof typeof widths | number;
  open?: boolean;
  /** The older name of `open`. */
  visible?: boolean;
  titleOption?: { title: ReactNode; closable?: boolean };
  /** `flexBasis` is the height of the content before it grows or shrinks. */
  contentOption?: Pick<CSSProperties, 'flexBasis'>;
  contentStyle?: CSSProperties;
  maxHeight?: CSSProperties['maxHeight'];
  hideFooter?: boolean;
  /** Stands at the left end of the footer. */
  footerLeading?: ReactNode;
  okText?: ReactNode;
  cancelText?: ReactNode;
  /** While it is `loading`, the content takes no input. */
  okButtonProps?: ButtonProps;
  cancelButtonProps?: ButtonProps;
  onOk?: () => void;
  /** The title's close button or Escape; the cancel button too unless it has its own function. */
  onCancel?: () => void;
  onCancelButtonClick?: () => void;
  /** Called once the closing animation has ended. */
  afterClose?: () => void;
  getContainer?: ModalProps['getContainer'];
  children?: ReactNode;
}

/** A dialog with a title, content that scrolls and a line of buttons. */
export function CorVaneModal({
  size = 'M',
  visible,
  open = visible,
  titleOption,
  contentOption,
  contentStyle,
  maxHeight = 'calc(100vh - 48px)',
  hideFooter,
  footerLeading,
  okText,
  cancelText,
  okButtonProps,
  cancelButtonProps,
  onOk,
  onCancel,
  onCancelButtonClick,
  afterClose,
  getContainer,
  children,
}: CorVaneModalProps) {
  const { t } = useTranslation();
  const footer = (
    <Footer>
      <FooterLeading>{footerLeading}</FooterLeading>
      <CorVaneButton {...cancelButtonProps} onClick={onCancelButtonClick ?? onCancel}>
        {cancelText ?? t('misctext.cancel')}
      </CorVaneButton>
      <CorVaneButton type="primary" {...okButtonProps} onClick={() => hasJustRefused() || onOk?.()}>
        {okText ?? t('misctext.ok')}
      </CorVaneButton>
    </Footer>
  );

  return (
    <Dialog
      {...dialogFocusProps}
      centered
      // A virtual list that mounts during a zoom measures itself too small, and shows too few rows.
      transitionName="ant-fade"
      open={open}
      width={typeof size === 'number' ? size : widths[size]}
      title={titleOption?.title}
      closable={
        titleOption?.closable
          ? { 'aria-label': t('misctext.close'), closeIcon: <CloseIcon size={16} /> }
          : false
      }
      mask={{ closable: false }}
      styles={{
        mask: designSpecModalMaskStyle,
        container: { maxHeight },
        body: { ...contentOption, ...contentStyle },
      }}
      footer={hideFooter ? null : footer}
      onCancel={onCancel}
      afterClose={afterClose}
      getContainer={getContainer}
    >
      <DialogFocus isSaving={Boolean(okButtonProps?.loading)} />
      {children}
    </Dialog>
  );
}
