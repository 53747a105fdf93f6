import { lazy, Suspense, useCallback } from 'react';
import { useDialogPromise } from '#web/hooks/index.ts';

const DepartmentsSelectModal = lazy(async () => ({
  default: (await import('./DepartmentsSelectModal.tsx')).DepartmentsSelectModal,
}));

export type SelectedDepartments = readonly { id: string; name: string }[];
type Params = { defaultSelectedDepartments?: SelectedDepartments };

const keepDefaults = ({ defaultSelectedDepartments }: Params) => defaultSelectedDepartments;

/** `selectDepartments` resolves to the defaults if the user cancels. Render `modalPlaceholder`. */
export function useDepartmentsSelectModal() {
  const { dialog, open } = useDialogPromise(keepDefaults);
  const selectDepartments = useCallback((params: Params = {}) => open(params), [open]);
  const modalPlaceholder = dialog && (
    <Suspense key={dialog.key}>
      <DepartmentsSelectModal
        {...dialog.params}
        onOk={dialog.finish}
        onCancel={() => dialog.finish(keepDefaults(dialog.params))}
      />
    </Suspense>
  );
  return { modalPlaceholder, selectDepartments };
}
