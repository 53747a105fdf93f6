import { useRunningFn } from 'corvane-component';
import type { ReactNode } from 'react';
import { CorVaneModal, type CorVaneModalProps } from '#web/components/index.ts';
import { useTrackUnsavedEdits, useUnsavedEdits } from '#web/hooks/index.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { SettingsFieldset } from './controls.tsx';
import { useFocusAfterSave } from './useFocusAfterSave.ts';

export interface SettingsFormDialogProps
  extends Pick<CorVaneModalProps, 'size' | 'okText' | 'footerLeading'> {
  title: ReactNode;
  okDisabled?: boolean;
  /** Whether closing it would lose more than is typed again at once. It then asks first. */
  hasEdits?: boolean;
  /** Runs on OK and on Enter. The owner closes the dialog, so a refused save keeps the input. */
  onSubmit: () => unknown;
  onCancel: () => void;
  children: ReactNode;
}

/** A dialog of `SettingsField`s that is open while it is rendered. */
export function SettingsFormDialog({
  title,
  size = 'S',
  okDisabled,
  hasEdits = false,
  onSubmit,
  onCancel,
  children,
  ...modal
}: SettingsFormDialogProps) {
  const [submitting, run] = useRunningFn(async () => onSubmit());
  const rememberFocus = useFocusAfterSave(submitting);
  const edits = useUnsavedEdits();
  useTrackUnsavedEdits(hasEdits, { ownEdits: edits });

  function submit() {
    if (submitting || okDisabled || hasJustRefused()) return;
    rememberFocus();
    void run();
  }
  return (
    <CorVaneModal
      {...modal}
      open
      size={size}
      titleOption={{ title, closable: true }}
      okButtonProps={{ loading: submitting, disabled: okDisabled }}
      cancelButtonProps={{ disabled: submitting }}
      onOk={submit}
      onCancel={() => submitting || void edits.confirmLeave(onCancel)}
    >
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          // Events of a nested dialog bubble through its portal.
          event.stopPropagation();
          if (event.target === event.currentTarget) submit();
        }}
      >
        <SettingsFieldset disabled={submitting}>{children}</SettingsFieldset>
        <button type="submit" hidden />
      </form>
    </CorVaneModal>
  );
}
