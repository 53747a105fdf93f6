import { ContactOrganizationIcon } from 'corvane-component';
import type { Department } from 'corvane-core-sdk';
import type { IconButtonGroupItem } from '#web/components/index.ts';
import { type DepartmentId, RootDepartmentIdSymbol } from './departmentId.ts';
import {
  LazySelectOptionTreeNode,
  SelectOptionTree,
  SelectOptionTreeNode,
  type SelectOptionTreeNodeProps,
} from './SelectOptionTree.tsx';
import { useDepartmentApi } from './useDepartmentApi.ts';

export const OrgContactRootKey = 'org-contact-root';

export interface DepartmentsTreeProps {
  rootNodeName: string;
  /** The id that a click on the root node reports. */
  rootNodeDepartmentId: DepartmentId;
  expandRootNodeDefault?: boolean;
  onDepartmentSelect: (department: { id: DepartmentId; name: string }) => void;
  itemActionsRender?: (department: Department) => IconButtonGroupItem[];
}

/** The directory as a branch of a larger tree. Each department's node key is its id. */
export function DepartmentNodes({
  rootNodeName,
  rootNodeDepartmentId,
  expandRootNodeDefault,
  onDepartmentSelect,
  itemActionsRender,
  rootNode,
}: DepartmentsTreeProps & { rootNode?: Partial<SelectOptionTreeNodeProps> }) {
  const { getSubDepartmentList } = useDepartmentApi();
  const childrenOf = (id: DepartmentId) => ({
    loadChildren: getSubDepartmentList && (() => getSubDepartmentList(id)),
    renderChild: renderDepartment,
  });

  function renderDepartment(department: Department) {
    const { id, name, hasSubDepartments } = department;
    const node = {
      nodeKey: id,
      title: name,
      hoverButtons: itemActionsRender?.(department),
      onClick: () => onDepartmentSelect({ id, name }),
    };
    if (!hasSubDepartments) return <SelectOptionTreeNode key={id} {...node} />;
    return <LazySelectOptionTreeNode key={id} {...node} {...childrenOf(id)} />;
  }

  return (
    <LazySelectOptionTreeNode
      nodeKey={OrgContactRootKey}
      title={rootNodeName}
      icon={<ContactOrganizationIcon size={16} />}
      defaultExpanded={expandRootNodeDefault}
      onClick={() => onDepartmentSelect({ id: rootNodeDepartmentId, name: rootNodeName })}
      {...childrenOf(RootDepartmentIdSymbol)}
      {...rootNode}
    />
  );
}

export function DepartmentsTree(props: DepartmentsTreeProps) {
  return (
    <SelectOptionTree label={props.rootNodeName}>
      <DepartmentNodes {...props} />
    </SelectOptionTree>
  );
}
