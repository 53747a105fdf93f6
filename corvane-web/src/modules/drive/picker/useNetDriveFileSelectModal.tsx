import { lazy, Suspense, useState } from 'react';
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

/** `select` resolves to undefined when the user cancels. Render `modalPlaceholder` once. */
export function useNetDriveFileSelectModal() {
  const [props, setProps] = useState<NetDriveFileSelectModalProps>();
  const select = ({ modalTitle, ...request }: Request) =>
    new Promise<DrivePickerResult | undefined>((resolve) => {
      const finish = (result?: DrivePickerResult) => {
        setProps(undefined);
        resolve(result);
      };
      setProps({ ...request, title: modalTitle, onOk: finish, onCancel: () => finish() });
    });
  const modalPlaceholder = props && (
    <Suspense>
      <Picker {...props} />
    </Suspense>
  );
  return { select, modalPlaceholder };
}
