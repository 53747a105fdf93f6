import type { ContactToSave, ICorvaneDate } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ContactsSystemFolderIds } from 'corvane-interface';
import dayjs, { type Dayjs } from 'dayjs';
import type { ParseKeys } from 'i18next';

export const textFieldNames = [
  'mobilePhone',
  'workPhone',
  'companyName',
  'department',
  'title',
  'workEmail',
  'businessAddress',
  'homepage',
  'homePhone',
  'homeEmail',
  'homeAddress',
  'note',
] as const;
export const dateFieldNames = ['birthday', 'anniversary'] as const;

type TextField = (typeof textFieldNames)[number];
type DateField = (typeof dateFieldNames)[number];

export type ContactFormValues = Partial<
  Record<'name' | 'firstName' | 'lastName' | 'email' | TextField, string> &
    Record<DateField, Dayjs> & { tagIds: string[] }
>;

/** What JSON makes of the fields that the user has changed, with null for those that are empty now. */
export type StoredEdits = { [Field in keyof ContactFormValues]?: string | string[] | null };

const isDateField = (field: string) => dateFieldNames.some((name) => name === field);

/** Others may have changed the rest of the contact by the time the edits come back. */
export function toStoredEdits(values: ContactFormValues, saved: ContactFormValues): StoredEdits {
  const inJson = (value: unknown) => JSON.stringify(value || undefined);
  const fields = Object.keys(values) as (keyof ContactFormValues)[];
  const edited = fields.filter((field) => inJson(values[field]) !== inJson(saved[field]));
  return Object.fromEntries(edited.map((field) => [field, values[field] ?? null]));
}

export const fromStoredEdits = (edits: StoredEdits): ContactFormValues =>
  Object.fromEntries(
    Object.entries(edits).map(([field, value]) => [
      field,
      typeof value === 'string' && isDateField(field) ? dayjs(value) : (value ?? undefined),
    ]),
  );

export const contactFieldTitles: Record<TextField | DateField, ParseKeys> = {
  mobilePhone: 'contact.person.info.title.mobilephone',
  workPhone: 'people.contacts.field.workPhone',
  companyName: 'people.card.company',
  department: 'contact.person.info.title.department',
  title: 'contact.person.info.title.title',
  workEmail: 'people.contacts.field.workEmail',
  businessAddress: 'people.contacts.field.businessAddress',
  homepage: 'people.contacts.field.homepage',
  homePhone: 'people.contacts.field.homePhone',
  homeEmail: 'people.contacts.field.homeEmail',
  homeAddress: 'people.contacts.field.homeAddress',
  note: 'people.contacts.field.note',
  birthday: 'people.contacts.field.birthday',
  anniversary: 'people.contacts.field.anniversary',
};

export function buildDisplayNameOptions({ firstName = '', lastName = '' }): string[] {
  if (!firstName || !lastName) return [firstName + lastName];
  const join = (...names: string[]) => ['', ' ', ', '].map((separator) => names.join(separator));
  return [...new Set([...join(firstName, lastName), ...join(lastName, firstName)])];
}

/** Whether people who speak a language write their family name first. */
export const isFamilyNameFirst = (language: string) => /^(ja|ko|vi|zh)/.test(language);

/** The index, among the options, of how a name is usually written: "Ann Lee", 「李安」. */
export function getUsualOptionIndex(
  { firstName = '', lastName = '' }: ContactFormValues,
  language: string,
): number {
  if (/[\p{Script=Han}\p{Script=Hangul}]/u.test(firstName + lastName)) return 3;
  return language.startsWith('vi') ? 4 : 1;
}

const toDateRecord = (date: Dayjs): ICorvaneDate => ({
  y: date.year(),
  m: date.month() + 1,
  d: date.date(),
});

/** A contact without folders is filed under the ungrouped ones. */
export function convertFormValuesToSaveContactParams(values: ContactFormValues): ContactToSave {
  const { email = '', name = '', firstName, lastName, tagIds = [] } = values;
  const extraFields = [
    ...textFieldNames.map((field) => [field, values[field]]),
    ...dateFieldNames.map((field) => [field, values[field] && toDateRecord(values[field])]),
  ];
  return {
    basicInfo: { email, name, firstName, lastName },
    extraFields: Object.fromEntries(extraFields.filter(([, value]) => value !== undefined)),
    tagIds: tagIds.length > 0 ? tagIds : [ContactsSystemFolderIds.UnGrouped],
  };
}

export function getLocalPartOfEmail(email: string): EitherResult<string> {
  const at = email.lastIndexOf('@');
  if (at >= 0) return ok(email.slice(0, at));
  const reason = `get local-part from email error, email is ${email}`;
  return err({ code: GlobalErrCode.PEOPLE_GET_LOCALPART_OF_EMAIL_ERROR, reason });
}
