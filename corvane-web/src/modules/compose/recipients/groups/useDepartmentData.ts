/*
 * Loads one department through a function taken from context and reports it as loading, data or
 * error. The effect runs again when the function or the id changes, and requests nothing while
 * either is absent.
 */
import type { BasicError, EitherResult } from 'corvane-err-utils';
import { createContext, use, useEffect, useState } from 'react';

export interface Department {
  id: string;
  name: string;
  parentId?: string;
  hasSubDepartments: boolean;
  hasUsers: boolean;
  groupEmail?: string;
}

/** Provided by a view that lists departments. Empty while the directory is unavailable. */
export const DepartmentSourceContext = createContext<{
  getDepartmentInfo?: (id: string) => Promise<EitherResult<Department>>;
}>({});

type DepartmentData = { isLoading: boolean; data?: Department; error?: BasicError };

export function useDepartmentData(departmentId: string | undefined): DepartmentData {
  const { getDepartmentInfo } = use(DepartmentSourceContext);
  const [state, setState] = useState<DepartmentData>({ isLoading: false });
  useEffect(() => {
    if (!getDepartmentInfo || !departmentId) return;
    // A reply for an earlier id can arrive after the id has changed, and this flag drops it.
    let isCurrent = true;
    setState({ isLoading: true });
    void getDepartmentInfo(departmentId).then((result) => {
      const outcome = result.isOk() ? { data: result.value } : { error: result.value };
      if (isCurrent) setState({ isLoading: false, ...outcome });
    });
    return () => {
      isCurrent = false;
      // Clears the previous department, which would otherwise stay visible when the id becomes
      // undefined.
      setState({ isLoading: false });
    };
  }, [getDepartmentInfo, departmentId]);
  return state;
}
