/*
 * Builds the field rows that the detail panes list, each made of a key, a title key and the
 * content. One function covers directory accounts and another the fields of a personal contact,
 * and a pane may place both in the same list.
 */
import { getUserDisplayName } from 'corvane-core-sdk';
import type { DirectoryUser } from 'corvane-request-routes';
import i18next from 'i18next';
import { copyable } from '../card/cardParts.tsx';
import {
  contactFieldTitles,
  dateFieldNames,
  textFieldNames,
} from '../contacts/contactFormValues.ts';
import { convertCorVaneDateStringToDate } from '../contacts/storedContact.ts';
import { DepartmentDisplayName } from '../departments/DepartmentDisplayName.tsx';
import type { FieldRow } from './profileParts.tsx';

export const emailRow = (email: string | undefined): FieldRow => [
  'email',
  'contact.person.info.title.email',
  copyable(email),
];

export function getAccountRows(user: DirectoryUser): FieldRow[] {
  // Only the first department is shown. A missing or empty list leaves the id undefined, and the
  // row then has no department element.
  const { managerInfo: manager, departmentIds: [departmentId] = [] } = user;
  return [
    emailRow(user.displayAlias || user.email),
    ['mobilephone', 'contact.person.info.title.mobilephone', copyable(user.mobilePhone)],
    ['jobTitle', 'contact.person.info.title.title', user.jobTitle],
    [
      'department',
      'contact.person.info.title.department',
      departmentId && <DepartmentDisplayName departmentId={departmentId} defaultName="–" />,
    ],
    ['director', 'contact.person.info.title.director', manager && getUserDisplayName(manager)],
    ['mailGroup', 'contact.person.info.title.mailGroup', ''],
    ['employeeNo', 'contact.person.info.title.employeeNo', user.employeeNo],
    ['bussinessaddress', 'contact.person.info.title.bussinessaddress', user.workLocation],
  ];
}

/** What the user has noted about a personal contact. */
export function getContactRows(fields: Readonly<Record<string, string>> = {}): FieldRow[] {
  // The prefix keeps a contact field's key apart from an account row of the same name when both
  // are listed together.
  const texts = textFieldNames.map((name): FieldRow => {
    // Case matters in this pattern: a name ending in 'Phone' such as 'workPhone' becomes copyable,
    // but plain 'phone' would not. The homepage has to match in full.
    const content = /Phone$|Email$|^homepage$/.test(name) ? copyable(fields[name]) : fields[name];
    return [`contact-${name}`, contactFieldTitles[name], content];
  });
  const dates = dateFieldNames.map((name): FieldRow => {
    // A value that cannot be converted to a date is shown as it was stored. The format is looked
    // up at each call, so it follows the current language.
    const date = convertCorVaneDateStringToDate(fields[name]);
    return [
      name,
      contactFieldTitles[name],
      date?.format(i18next.t('datetime.format.ymd')) ?? fields[name],
    ];
  });
  return [...texts, ...dates];
}
