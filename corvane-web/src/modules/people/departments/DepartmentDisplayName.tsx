import { LazyTooltipText } from 'corvane-component';
import { ellipsisTextInMiddle } from '#web/components/index.ts';
import type { DepartmentId } from './departmentId.ts';
import { getDepartmentPath, joinChain } from './departmentNames.ts';
import { useDepartmentChain } from './useDepartmentApi.ts';

/** A department's path below the organisation, with the whole path as its tooltip. */
export function DepartmentDisplayName({
  departmentId,
  defaultName = '',
  ellipsisLength: maxLength = 0,
}: {
  departmentId: DepartmentId | undefined;
  defaultName?: string;
  ellipsisLength?: number;
}) {
  const { departmentChain } = useDepartmentChain(departmentId);
  const text = getDepartmentPath(departmentChain) || defaultName;
  const shown =
    maxLength > 0 ? ellipsisTextInMiddle({ text, maxLength, ellipsisStr: '...' }) : text;
  if (departmentChain.length === 0) return <span>{shown}</span>;
  return <LazyTooltipText renderTitle={() => joinChain(departmentChain)}>{shown}</LazyTooltipText>;
}
