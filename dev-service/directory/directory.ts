import type { Person } from '../mailbox/Mail.ts';
import { clara, jonas, mei } from '../sample/people.ts';

export interface Colleague extends Person {
  departmentId: string;
  employeeNo: string;
  isFrozen: boolean;
}

export interface MailGroup extends Person {
  members: readonly Person[];
}

const at = (localPart: string) => `${localPart}@northmere.example`;
const named = (name: string, localPart = name.toLowerCase().replaceAll(' ', '.')) => ({
  name,
  email: at(localPart),
});

const departments: Record<string, Person[]> = {
  operations: [
    clara,
    jonas,
    ...['Aisha Karim', 'Ben Larsen', 'Carlos Mendes', 'Dana Petrov', 'Erik Lund'].map((name) =>
      named(name),
    ),
    named('Sam Taylor'),
  ],
  finance: [
    mei,
    ...['Farah Haddad', 'George Okoye', 'Hanna Berg', 'Ivan Novak'].map((name) => named(name)),
    // A namesake, whom name completion must not mistake for the other one.
    named('Sam Taylor', 'sam.taylor2'),
  ],
  engineering: [
    ...[
      'Katrin Vogel',
      'Leo Marchetti',
      'Nadia Rahman',
      'Oscar Lindqvist',
      'Paula Reyes',
      'Quentin Roy',
    ].map((name) => named(name)),
    named('王芳', 'wang.fang'),
  ],
  sales: ['Rosa Delgado', 'Stefan Weiss', 'Tara Singh', 'Victor Hale'].map((name) => named(name)),
};

/** The sample organisation's staff. Only three of them have a mailbox on this service. */
export const staff: readonly Colleague[] = Object.entries(departments)
  .flatMap(([departmentId, people]) => people.map((person) => ({ ...person, departmentId })))
  .map((person, index) => ({
    ...person,
    employeeNo: `${1001 + index}`,
    isFrozen: person.name === 'Victor Hale',
  }));

const inDepartment = (id: string) => staff.filter(({ departmentId }) => departmentId === id);

export const mailGroups: readonly MailGroup[] = [
  { ...named('All staff', 'all'), members: staff },
  { ...named('Operations'), members: inDepartment('operations') },
  { ...named('Finance'), members: inDepartment('finance') },
  { ...named('Quay 4 project', 'quay4'), members: [clara, jonas, mei] },
];

export const meetingRooms: readonly Person[] = [
  named('Harbour View', 'room.harbour'),
  named('The Lighthouse', 'room.lighthouse'),
];

export function findByEmail<Entry extends Person>(entries: readonly Entry[], email: string) {
  return entries.find((entry) => entry.email === email.toLowerCase());
}

/** Whether the directory lists an email address, as a colleague, a mail group or a room. */
export function isInDirectory(email: string): boolean {
  return [staff, mailGroups, meetingRooms].some((entries) => findByEmail(entries, email));
}
