/*
 * Holds a sample organisation as fixed data that is built once on loading. Departments form a flat
 * list linked by `parentId`, staff are flattened from a table of positions by department, and
 * meeting rooms stand apart from both. `findByEmail` searches whichever list it is given, while
 * `isInDirectory` covers staff and rooms but not the departments' group addresses.
 */
import type { Person } from 'corvane-spec';
import { clara, jonas, mei } from '../sample/people.ts';

export interface Colleague extends Person {
  /**
   * The key in `positions`, which has to be the id of a department; as the keys are plain strings,
   * the compiler doesn't check this.
   */
  departmentId: string;
  /**
   * Counted from 1001 in the order of `positions`, with the root department last. Operations has
   * eight people, so the first in finance gets 1009. Inserting somebody renumbers everyone after
   * them.
   */
  employeeNo: string;
  jobTitle: string;
  isFrozen: boolean;
}

export interface Department {
  id: string;
  /** Empty for the root. */
  parentId: string;
  name: string;
  /**
   * Just some departments have one, so code that uses it has to cope with undefined.
   */
  groupEmail?: string;
}

/**
 * The list below repeats this value as a literal `parentId`, so changing it here alone would cut
 * those departments off from the root.
 */
export const rootDepartmentId = '0';
/**
 * No entry in `positions` uses this department: its rooms are in `meetingRooms` and aren't staff.
 */
export const roomDepartmentId = 'rooms';

/**
 * Local parts should be in lower case, or `findByEmail` won't find the address.
 */
export const at = (localPart: string) => `${localPart}@northmere.example`;
const named = (name: string, localPart = name.toLowerCase().replaceAll(' ', '.')) => ({
  name,
  email: at(localPart),
});

/**
 * Nesting follows from `parentId` alone: Night Shift is in Quayside, which is in Operations, which
 * is in the root.
 */
export const departments: readonly Department[] = [
  { id: rootDepartmentId, parentId: '', name: 'Northmere', groupEmail: at('all') },
  { id: 'operations', parentId: '0', name: 'Operations', groupEmail: at('operations') },
  { id: 'quayside', parentId: 'operations', name: 'Quayside' },
  { id: 'nightShift', parentId: 'quayside', name: 'Night Shift' },
  { id: 'yard', parentId: 'operations', name: 'Yard and Gate' },
  { id: 'finance', parentId: '0', name: 'Finance', groupEmail: at('finance') },
  { id: 'engineering', parentId: '0', name: 'Engineering', groupEmail: at('engineering') },
  { id: 'sales', parentId: '0', name: 'Sales' },
  { id: 'people', parentId: '0', name: 'People and Safety' },
  { id: roomDepartmentId, parentId: '0', name: 'Meeting rooms' },
];

/** The first of each department leads it. */
const positions: Record<string, [person: Person | string, jobTitle: string][]> = {
  operations: [
    [clara, 'Head of Operations'],
    [jonas, 'Terminal Manager'],
    ['Aisha Karim', 'Berth Planner'],
    ['Ben Larsen', 'Vessel Planner'],
    ['Carlos Mendes', 'Shift Coordinator'],
    ['Dana Petrov', 'Customs Specialist'],
    ['Erik Lund', 'Operations Analyst'],
    ['Sam Taylor', 'Rail Coordinator'],
  ],
  finance: [
    [mei, 'Finance Director'],
    ['Farah Haddad', 'Controller'],
    ['George Okoye', 'Accountant'],
    ['Hanna Berg', 'Billing Specialist'],
    ['Ivan Novak', 'Buyer'],
    // A namesake, whom name completion must not mistake for the other one.
    [named('Sam Taylor', 'sam.taylor2'), 'Payroll Officer'],
  ],
  engineering: [
    ['Katrin Vogel', 'Chief Engineer'],
    ['Leo Marchetti', 'Crane Engineer'],
    ['Nadia Rahman', 'Civil Engineer'],
    ['Oscar Lindqvist', 'Electrician'],
    ['Paula Reyes', 'Maintenance Planner'],
    ['Quentin Roy', 'Systems Engineer'],
    [named('王芳', 'wang.fang'), 'Automation Engineer'],
  ],
  sales: [
    ['Rosa Delgado', 'Commercial Director'],
    ['Stefan Weiss', 'Key Account Manager'],
    ['Tara Singh', 'Customer Service Lead'],
    ['Victor Hale', 'Sales Representative'],
  ],
  quayside: [
    ['Ulla Nyberg', 'Quayside Supervisor'],
    ['Yusuf Demir', 'Crane Operator'],
    ['Zoe Fletcher', 'Lashing Lead'],
    ['Hugo Ferreira', 'Crane Operator'],
  ],
  nightShift: [
    ['Bridget Quinn', 'Night Supervisor'],
    ['Kwame Boateng', 'Crane Operator'],
  ],
  yard: [
    ['Wendy Cho', 'Yard Supervisor'],
    ['Felix Dubois', 'Gate Clerk'],
    ['Ingrid Holm', 'Reefer Technician'],
  ],
  people: [
    ['Xavier Costa', 'Head of People'],
    ['Elif Yildiz', 'Safety Officer'],
    ['Noor Bakker', 'Recruiter'],
  ],
  [rootDepartmentId]: [['Willem Hartog', 'Managing Director']],
};

/** The sample organisation's staff. Only three of them have a mailbox on this service. */
export const staff: readonly Colleague[] = Object.entries(positions)
  // An integer-like key comes first in an object, and would shift all employee numbers.
  .toSorted(([a], [b]) => Number(a === rootDepartmentId) - Number(b === rootDepartmentId))
  .flatMap(([departmentId, people]) =>
    people.map(([person, jobTitle]) => ({
      ...(typeof person === 'string' ? named(person) : person),
      departmentId,
      jobTitle,
    })),
  )
  .map((person, index) => ({
    ...person,
    employeeNo: `${1001 + index}`,
    isFrozen: person.name === 'Victor Hale',
  }));

/**
 * Plain persons without a department or employee number, which is why they can't be part of
 * `staff`.
 */
export const meetingRooms: readonly Person[] = [
  named('Harbour View', 'room.harbour'),
  named('The Lighthouse', 'room.lighthouse'),
  named('Chart Room', 'room.chart'),
  named('Crow’s Nest', 'room.crowsnest'),
  named('Training Centre', 'room.training'),
];

/**
 * Returns the first match, or undefined. The type parameter keeps the entry's own type, so a
 * search in `staff` gives access to `departmentId`.
 */
export function findByEmail<Entry extends Person>(entries: readonly Entry[], email: string) {
  const wanted = email.toLowerCase();
  // Just the wanted address is folded, so entries have to hold theirs in lower case.
  return entries.find((entry) => entry.email === wanted);
}

/** Whether the directory lists an email address, as a colleague or a room. */
export function isInDirectory(email: string): boolean {
  // Two searches, because the lists have different entry types; a found entry counts as true.
  return [staff, meetingRooms].some((entries) => findByEmail(entries, email));
}
