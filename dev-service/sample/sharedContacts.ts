/*
 * Provides the shared address book: a small folder tree and the contacts in it. Compact rows name
 * the person, folder and job, and a final mapping adds the id, phone and address that follow from
 * the row's position.
 */
import type { SharedContact } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import * as people from './people.ts';

/**
 * `parentId` refers to another entry's `id`, and the root has an empty one. Shipping lines lie
 * below customers, one level deeper than the rest.
 */
export const sharedFolders = [
  { id: '0', parentId: '', name: 'Shared contacts' },
  { id: 'customers', parentId: '0', name: 'Customers' },
  { id: 'lines', parentId: 'customers', name: 'Shipping lines' },
  { id: 'suppliers', parentId: '0', name: 'Suppliers' },
  { id: 'authorities', parentId: '0', name: 'Authorities' },
];

const customs = { name: 'Marianne Holt', email: 'm.holt@customs.example' };
const pilots = { name: 'Pilot Station', email: 'duty@pilots.example' };

/**
 * The second item must be an `id` from `sharedFolders`; the type accepts any string. A missing
 * department becomes undefined.
 */
const rows: [Person, folderId: string, company: string, jobTitle: string, department?: string][] = [
  [people.sofia, 'customers', 'Frutas Levante', 'Export Manager', 'Logistics'],
  [people.ruth, 'customers', 'Brightwell', 'Supply Chain Lead'],
  [people.omar, 'lines', 'Portline', 'Port Captain', 'Marine Operations'],
  [people.liWei, 'lines', 'Haiyun Logistics', 'Route Manager'],
  [people.haruka, 'lines', 'Minato Kaiun', 'Agency Manager'],
  [people.minjun, 'lines', 'Busan Marine', 'Fleet Planner'],
  [people.greta, 'suppliers', 'Halvorsen Cranes', 'Service Director', 'After Sales'],
  [people.lukas, 'suppliers', 'Brandt Tiefbau', 'Site Manager'],
  [people.tomasz, 'suppliers', 'Baltic Rail', 'Dispatcher'],
  [people.daniel, 'authorities', 'Harbour Authority', 'Harbour Master'],
  [customs, 'authorities', 'Customs', 'Senior Officer', 'Port Office'],
  [pilots, 'authorities', 'Harbour Authority', 'Duty Pilot'],
];

/**
 * Inserting a row changes the id, phone and house number of all rows after it, so add new ones at
 * the end. The third row, index 2, gets `shared3`, a phone number ending in 514 and house number
 * 8.
 */
export const sharedContacts: readonly (SharedContact & Person)[] = rows.map(
  ([person, folderId, companyName, jobTitle, department], index) => ({
    ...person,
    id: `shared${index + 1}`,
    folderId,
    companyName,
    jobTitle,
    department,
    workPhone: `+44 1632 960 ${500 + index * 7}`,
    workAddress: `${index * 3 + 2} Dock Street`,
  }),
);
