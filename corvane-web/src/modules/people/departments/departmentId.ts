/** Stands for the organisation's root department, whose id is known only after a request. */
export const RootDepartmentIdSymbol = Symbol('root department');

export type DepartmentId = string | typeof RootDepartmentIdSymbol;

export function toDeptIdString(id: DepartmentId): string {
  return id === RootDepartmentIdSymbol ? 'root' : id;
}
