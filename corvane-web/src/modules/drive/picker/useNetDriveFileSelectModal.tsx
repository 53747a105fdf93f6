import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';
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

function AwaitedPicker({
  modalTitle,
  onFinish,
  ...request
}: Request & { onFinish: (picked?: DrivePickerResult) => void }) {
  return <Picker {...request} title={modalTitle} onOk={onFinish} onCancel={() => onFinish()} />;
}

/** `select` resolves to undefined when the user cancels. Render `modalPlaceholder` once. */
export function useNetDriveFileSelectModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedPicker);
  return { select: show, modalPlaceholder: ctxHolder };
}
