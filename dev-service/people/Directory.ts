/*
 * Serves the fixed sample organisation together with departments added at run time. For an added
 * department only its entry with a size is stored, and its staff is generated from that when first
 * needed. Lookups by address, by department and of managers all go through `staff()`, so they
 * treat both kinds alike.
 */
import type { Database } from 'better-sqlite3';
import {
  at,
  type Colleague,
  type Department,
  departments,
  findByEmail,
  rootDepartmentId,
  staff,
} from '../directory/directory.ts';
import type { RecordStore } from '../mailbox/RecordStore.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { openOrganisationRecords } from './organisationRecords.ts';

/**
 * `size` is the number of colleagues to generate.
 */
type GeneratedDepartment = Department & { size: number };

/** The sample organisation, and the large departments that tests add to it. */
export class Directory {
  readonly #records: RecordStore;
  #cachedStaff: readonly Colleague[] | undefined;

  constructor(database: Database) {
    this.#records = openOrganisationRecords(database);
  }

  addDepartment(name: string, size: number): { id: string } {
    const generated = this.#generated();
    // With two departments added so far, the next is `generated3`. The ids stay unique because
    // departments are never removed here.
    const id = `generated${generated.length + 1}`;
    const added = { id, parentId: rootDepartmentId, name, size };
    this.#records.write('departments', [...generated, added]);
    // Without this, `staff()` would go on returning a list that lacks the new department's people.
    this.#cachedStaff = undefined;
    return { id };
  }

  departments(): readonly Department[] {
    return [...departments, ...this.#generated()];
  }

  requireDepartment(id: string): Department {
    const department = this.departments().find((each) => each.id === id);
    if (department) return department;
    throw new ServiceRefusal('department.notFound', 'This department no longer exists.');
  }

  staff(): readonly Colleague[] {
    this.#cachedStaff ??= [...staff, ...this.#generated().flatMap(generateStaff)];
    return this.#cachedStaff;
  }

  find(email: string): Colleague | undefined {
    return findByEmail(this.staff(), email);
  }

  membersOf(id: string): Colleague[] {
    return this.staff().filter(({ departmentId }) => departmentId === id);
  }

  /** The head of the colleague's department, or of the one above for a head. */
  managerOf({ email, departmentId }: Colleague): Colleague | undefined {
    // The first member of a department counts as its head, so the order of the staff matters.
    const [head] = this.membersOf(departmentId);
    if (head?.email !== email) return head;
    // A head's manager is the head of the department above; the result is undefined if that has no
    // members.
    return this.membersOf(this.requireDepartment(departmentId).parentId)[0];
  }

  #generated(): GeneratedDepartment[] {
    return (this.#records.read('departments') ?? []) as GeneratedDepartment[];
  }
}

function generateStaff({ id, size }: GeneratedDepartment): Colleague[] {
  // The department's id is part of each address, which keeps the first docker of `generated1`
  // apart from the first of `generated2`. The same entry always yields the same people, so they
  // need not be stored.
  return Array.from({ length: size }, (_, index) => ({
    name: `Docker ${index + 1}`,
    email: at(`docker${index + 1}.${id}`),
    departmentId: id,
    employeeNo: `${id}-${index + 1}`,
    jobTitle: 'Docker',
    isFrozen: false,
  }));
}

/** An entry and its ancestors, root first; empty for an unknown id. */
export function chainOf<Entry extends { id: string; parentId: string }>(
  entries: readonly Entry[],
  id: string,
): Entry[] {
  // The climb ends at a parent id that no entry has, so the root must name such a parent and the
  // entries must not form a circle. For c below b below a, the result is a, b, c.
  const entry = entries.find((each) => each.id === id);
  return entry ? [...chainOf(entries, entry.parentId), entry] : [];
}
