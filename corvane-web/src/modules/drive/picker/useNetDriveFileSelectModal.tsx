import { lazy, Suspense } from 'react';
import { useDialogPromise } from '#web/hooks/index.ts';
import type {
  DrivePickerResult,
  NetDriveFileSelectModalProps,
} from './NetDriveFileSelectModal.tsx';

const Picker = lazy(async () => ({
  default: (await import('./NetDriveFileSelectModal.tsx')).NetDriveFileSelectModal,
}));

type Request = Omit<NetDriveFileSelectModalProps, 'title' | 'onOk' | 'onCancel'> & {
  modalTitle: string;
};

const cancelled = () => undefined;

/** `select` resolves to undefined when the user cancels. Render `modalPlaceholder` once. */
export function useNetDriveFileSelectModal() {
  const { dialog, open: select } = useDialogPromise<Request, DrivePickerResult | undefined>(
    cancelled,
  );
  const modalPlaceholder = dialog && (
    <Suspense key={dialog.key}>
      <Picker
        {...dialog.params}
        title={dialog.params.modalTitle}
        onOk={dialog.finish}
        onCancel={() => dialog.finish(undefined)}
      />
    </Suspense>
  );
  return { select, modalPlaceholder };
}
