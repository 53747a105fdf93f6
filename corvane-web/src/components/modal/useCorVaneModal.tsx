import { type ButtonProps, Modal, type ModalFuncProps } from 'antd';
import { useMemo } from 'react';
import { CorVaneButtonClassName } from '../button/corVaneButtonClass.ts';
import { typeIcons } from '../feedback/typeIcons.tsx';
import { DialogFocus } from './DialogFocus.ts';

const withKitLook = (button: ButtonProps = {}): ButtonProps => ({
  ...button,
  className: `${button.className ?? ''} ${CorVaneButtonClassName}`,
});

/**
 * Returns the dialog functions and the element that holds their dialogs, to be rendered by the
 * caller.
 */
export function useCorVaneModal() {
  const [modal, contextHolder] = Modal.useModal();

  const functions = useMemo(() => {
    const dress =
      <Opened,>(
        open: (options: ModalFuncProps) => Opened,
        type: Exclude<keyof typeof typeIcons, 'loading'>,
      ) =>
      (options: ModalFuncProps) =>
        open({
          icon: typeIcons[type],
          ...options,
          focusable: {
            // Enter must not throw anything away.
            autoFocusButton: options.okButtonProps?.danger ? 'cancel' : 'ok',
            ...options.focusable,
            // The library would return the focus to the menu entry that opened the dialog, which is
            // gone by then, and would take it from a dialog that opens while this one closes.
            focusTriggerAfterClose: false,
          },
          content: (
            <>
              <DialogFocus />
              {options.content}
            </>
          ),
          okButtonProps: withKitLook(options.okButtonProps),
          cancelButtonProps: withKitLook(options.cancelButtonProps),
        });
    return {
      info: dress(modal.info, 'info'),
      success: dress(modal.success, 'success'),
      error: dress(modal.error, 'error'),
      warning: dress(modal.warning, 'warning'),
      confirm: dress(modal.confirm, 'confirm'),
    };
  }, [modal]);

  return [functions, contextHolder] as const;
}
