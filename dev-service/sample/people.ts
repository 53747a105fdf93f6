/*
 * Defines the senders and recipients that the sample mails and shared contacts draw on, and groups
 * some of them in two lists. The constants are shared objects, and the crane conversation tells
 * people apart by identity, so pass them on rather than copies. All addresses end in `.example`, a
 * domain reserved for such use.
 */
import type { Person } from 'corvane-spec';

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
/**
 * Has an address in the colleagues' domain but is not in `colleagues`, so it counts as no mailbox
 * owner.
 */
export const postmaster: Person = { name: 'Mail service', email: 'postmaster@northmere.example' };

export const priya: Person = { name: 'Priya Raman', email: 'priya.raman@northmere-group.example' };
export const tomasz: Person = { name: 'Tomasz Wójcik', email: 't.wojcik@baltic-rail.example' };
export const sofia: Person = { name: 'Sofía Márquez', email: 'smarquez@frutas-levante.example' };
/**
 * This name and the next two are in Chinese, Japanese and Korean script, while their addresses
 * stay in ASCII.
 */
export const liWei: Person = { name: '李伟', email: 'li.wei@haiyun-logistics.example' };
export const haruka: Person = { name: '佐藤 遥', email: 'h.sato@minato-kaiun.example' };
export const minjun: Person = { name: '김민준', email: 'minjun.kim@busan-marine.example' };
export const anneke: Person = {
  name: 'Anneke de Vries',
  email: 'a.devries@delta-surveyors.example',
};
export const daniel: Person = { name: 'Daniel Osei', email: 'd.osei@harbour-authority.example' };
export const fiona: Person = { name: 'Fiona MacLeod', email: 'fiona@macleod-insurance.example' };
export const lukas: Person = { name: 'Lukas Brandt', email: 'l.brandt@brandt-tiefbau.example' };
export const helpdesk: Person = {
  name: 'IT Service Desk',
  email: 'servicedesk@northmere-group.example',
};
export const travel: Person = { name: 'Wayfarer Travel', email: 'bookings@wayfarer.example' };
/**
 * The name is empty on purpose of the data type's range: a display has only the address to show.
 * Like `helpdesk`, `travel` and `minjun`, it is absent from `correspondents`.
 */
export const weather: Person = { name: '', email: 'alerts@coastal-weather.example' };

/** The outside senders of generated mail. */
export const correspondents = [
  greta,
  omar,
  ruth,
  portline,
  priya,
  tomasz,
  sofia,
  liWei,
  haruka,
  anneke,
  daniel,
  fiona,
  lukas,
];
