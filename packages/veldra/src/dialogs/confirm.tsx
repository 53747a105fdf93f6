/*
 * Opens dialogs from plain function calls, without a place for them in the caller's JSX.
 * openDialog mounts a ConfirmDialog in a new container and React root, and hands back `destroy`,
 * which OK, Cancel and the caller share. Messages take the same path, with a single OK button as
 * footer and an icon before the title.
 */
import { type ReactNode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button } from '../controls/Button.tsx';
import { globalLocale, LocaleContext } from '../theme/locale.ts';
import { useT } from '../utils/getT.ts';
import { ModalFrame, type ModalProps } from './ModalFrame.tsx';

export interface ConfirmOptions extends Omit<ModalProps, 'visible' | 'onOk' | 'children'> {
  content?: ReactNode;
  /** The dialog stays open until what it returns is fulfilled, and also if that fails. */
  onOk?: () => unknown;
}

export interface OpenDialog {
  destroy(): void;
}

function ConfirmDialog({
  content,
  onOk,
  onCancel,
  width,
  destroy,
  isMessage,
  ...others
}: ConfirmOptions & OpenDialog & { isMessage: boolean }) {
  const t = useT();
  const [isBusy, setIsBusy] = useState(false);

  // A promise is awaited with OK disabled. If it rejects, or `onOk` throws, `destroy` is not
  // reached and the dialog stays open for another try. A result that is no Promise closes it at
  // once.
  async function handleOk() {
    const result = onOk?.();
    if (result instanceof Promise) {
      setIsBusy(true);
      try {
        await result;
      } finally {
        setIsBusy(false);
      }
    }
    destroy();
  }

  function handleCancel() {
    onCancel?.();
    destroy();
  }

  const okButton = (
    <Button kind="primary" disabled={isBusy} onClick={handleOk}>
      {others.okText ?? t('ok')}
    </Button>
  );
  return (
    <ModalFrame
      getContainer={false}
      confirmLoading={isBusy}
      footer={isMessage ? okButton : undefined}
      {...others}
      visible
      width={width || 420}
      onOk={handleOk}
      onCancel={handleCancel}
    >
      {content ?? ''}
    </ModalFrame>
  );
}

/**
 * A separate root gets no context from the app, so the locale is read at opening and passed in.
 * The focused element is noted before rendering, as the dialog takes the focus.
 */
function openDialog(options: ConfirmOptions, isMessage: boolean): OpenDialog {
  const { activeElement } = document;
  const container = document.createElement('div');
  document.body.append(container);
  const root = createRoot(container);
  let isOpen = true;
  function destroy() {
    // May run twice, for instance when Cancel closes the dialog while the work of OK goes on; the
    // second call must not move the focus again.
    if (!isOpen) return;
    isOpen = false;
    root.unmount();
    container.remove();
    if (activeElement instanceof HTMLElement) activeElement.focus({ preventScroll: true });
  }
  root.render(
    <LocaleContext value={globalLocale.current}>
      <ConfirmDialog {...options} isMessage={isMessage} destroy={destroy} />
    </LocaleContext>,
  );
  return { destroy };
}

/** Asks a question. */
export const confirm = (options: ConfirmOptions = {}): OpenDialog => openDialog(options, false);

/** Makes the function that tells something under a title with this icon. */
export const makeMessageModal =
  (titleIcon: ReactNode) =>
  ({ title, ...options }: ConfirmOptions = {}): OpenDialog =>
    openDialog(
      {
        ...options,
        title: (
          <>
            {titleIcon}
            {title}
          </>
        ),
      },
      true,
    );
