/*
 * Lets a component open the department dialog by calling a function and wait for the selection.
 * The dialog's module is imported when it is first rendered.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy, useCallback } from 'react';
import type { SelectedDepartments } from './DepartmentsSelectModal.tsx';

/**
 * `lazy` expects a default export, so the named one is mapped to it.
 */
const DepartmentsSelectModal = lazy(async () => ({
  default: (await import('./DepartmentsSelectModal.tsx')).DepartmentsSelectModal,
}));

type Params = { defaultSelectedDepartments?: SelectedDepartments };

/**
 * Used for the dialog's cancel button and also handed to the hook, so both give the same result.
 */
const keepDefaults = ({ defaultSelectedDepartments }: Params) => defaultSelectedDepartments;

function AwaitedModal({
  onFinish,
  ...params
}: Params & { onFinish: (departments?: SelectedDepartments) => void }) {
  return (
    <DepartmentsSelectModal
      {...params}
      onOk={onFinish}
      onCancel={() => onFinish(keepDefaults(params))}
    />
  );
}

/** `selectDepartments` resolves to the defaults if the user cancels. Render `modalPlaceholder`. */
export function useDepartmentsSelectModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, keepDefaults);
  const selectDepartments = useCallback((params: Params = {}) => show(params), [show]);
  return { modalPlaceholder: ctxHolder, selectDepartments };
}
