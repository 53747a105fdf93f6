import { type ButtonProps, Modal, type ModalFuncProps } from 'antd';
import { type FocusEvent, useMemo } from 'react';
import { CorVaneButtonClassName } from '../button/corVaneButtonClass.ts';
import { typeIcons } from '../feedback/typeIcons.tsx';
import { DialogFocus } from './DialogFocus.tsx';

const withKitLook = (button: ButtonProps = {}): ButtonProps => ({
  ...button,
  className: `${button.className ?? ''} ${CorVaneButtonClassName}`,
});

/**
 * Passes the focus on to the button that the dialog starts on, unless the user moved it. When a field
 * outside takes the focus while a dialog opens, the library gives it to the first button.
 */
function startOnOtherButton({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
  if (currentTarget.closest('[role="dialog"]')?.contains(relatedTarget)) return;
  for (const button of currentTarget.parentElement?.querySelectorAll('button') ?? []) {
    if (button !== currentTarget) button.focus({ preventScroll: true });
  }
}

/**
 * Returns the dialog functions and the element that holds their dialogs, to be rendered by the
 * caller.
 */
export function useCorVaneModal() {
  const [modal, contextHolder] = Modal.useModal();

  const functions = useMemo(() => {
    const withKitDialog =
      <Opened,>(
        open: (options: ModalFuncProps) => Opened,
        type: Exclude<keyof typeof typeIcons, 'loading'>,
      ) =>
      (options: ModalFuncProps) => {
        // Enter must not throw anything away.
        const { autoFocusButton = options.okButtonProps?.danger ? 'cancel' : 'ok' } =
          options.focusable ?? {};
        const onFocus = startOnOtherButton;
        return open({
          // A zoom would move the buttons away from an early press.
          transitionName: 'ant-fade',
          icon: typeIcons[type],
          ...options,
          focusable: {
            ...options.focusable,
            autoFocusButton,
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
          okButtonProps: withKitLook({
            ...options.okButtonProps,
            ...(autoFocusButton === 'cancel' && { onFocus }),
          }),
          cancelButtonProps: withKitLook({
            ...options.cancelButtonProps,
            ...(autoFocusButton === 'ok' && { onFocus }),
          }),
        });
      };
    return {
      info: withKitDialog(modal.info, 'info'),
      success: withKitDialog(modal.success, 'success'),
      error: withKitDialog(modal.error, 'error'),
      warning: withKitDialog(modal.warning, 'warning'),
      confirm: withKitDialog(modal.confirm, 'confirm'),
    };
  }, [modal]);

  return [functions, contextHolder] as const;
}
