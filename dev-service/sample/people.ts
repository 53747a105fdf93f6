import type { Person } from '../mailbox/Mail.ts';

/** The people of the sample mailboxes' company. */
export const clara: Person = {
  name: 'Clara Whitfield',
  email: 'clara.whitfield@northmere.example',
};
export const jonas: Person = { name: 'Jonas Adeyemi', email: 'jonas.adeyemi@northmere.example' };
export const mei: Person = { name: 'Mei Tanaka', email: 'mei.tanaka@northmere.example' };

/** Those who have a mailbox, in the order in which the login page offers them. */
export const colleagues = [clara, jonas, mei];

/** Customers, suppliers and the service itself. */
export const greta: Person = { name: 'Greta Halvorsen', email: 'greta@halvorsen-cranes.example' };
export const omar: Person = { name: 'Omar Benali', email: 'o.benali@portline.example' };
export const ruth: Person = { name: 'Ruth Okafor', email: 'ruth.okafor@brightwell.example' };
export const portline: Person = { name: 'Portline Weekly', email: 'weekly@portline.example' };
export const postmaster: Person = { name: 'Mail service', email: 'postmaster@northmere.example' };
