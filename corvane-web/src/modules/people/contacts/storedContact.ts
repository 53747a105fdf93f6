import type { ContactInfo, ContactToSave } from 'corvane-core-sdk';
import { ContactsSystemFolderIds } from 'corvane-interface';
import dayjs, { type Dayjs } from 'dayjs';
import {
  type ContactFormValues,
  convertFormValuesToSaveContactParams,
  dateFieldNames,
  dayFormat,
  textFieldNames,
} from './contactFormValues.ts';

const { UnGrouped, Starred, AllMailContacts } = ContactsSystemFolderIds;
const filledByService: readonly string[] = [UnGrouped, Starred, AllMailContacts];

/** Whether the user files contacts in the folder. */
export const isFilingFolder = (id: string) => !filledByService.includes(id);

export function convertCorVaneDateStringToDate(text: string | undefined): Dayjs | undefined {
  if (!text) return undefined;
  try {
    const { y, m, d } = JSON.parse(text);
    return [y, m, d].every(Number.isInteger) ? dayjs(new Date(y, m - 1, d)) : undefined;
  } catch {
    return undefined;
  }
}

export function toFormValues({ baseInfo, otherInfo = {}, tagIdList = [] }: ContactInfo) {
  const { displayName: name, displayEmail: email, firstName, lastName } = baseInfo;
  const values: ContactFormValues = { name, email, firstName, lastName };
  for (const field of textFieldNames) values[field] = otherInfo[field];
  for (const field of dateFieldNames) {
    values[field] = convertCorVaneDateStringToDate(otherInfo[field])?.format(dayFormat);
  }
  return { ...values, tagIds: tagIdList.filter(isFilingFolder) };
}

/**
 * Saving replaces the whole contact, so what the form cannot show is sent back as it was stored:
 * the middle name, the VIP folder, and dates in another notation.
 */
export function toEditedContact(stored: ContactInfo, values: ContactFormValues): ContactToSave {
  const { basicInfo, extraFields, tagIds } = convertFormValuesToSaveContactParams(values);
  return {
    id: stored.contactId,
    basicInfo: { ...basicInfo, middleName: stored.baseInfo.middleName },
    extraFields: { ...stored.otherInfo, ...extraFields },
    tagIds: stored.tagIdList?.includes(Starred) ? [...tagIds, Starred] : tagIds,
  };
}
