import { type EitherResult, ok } from 'corvane-err-utils';
import { ContactExtraFieldNames, RemoveContactOpType } from 'corvane-interface';
import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getContactStorage } from '../contactStore.ts';

export interface ContactToSave {
  /** Absent for a new contact. */
  id?: string;
  basicInfo: {
    email: string;
    name: string;
    firstName?: string;
    middleName?: string;
    lastName?: string;
  };
  /** Names outside `ContactExtraFieldNames` are ignored. */
  extraFields?: Readonly<Record<string, unknown>>;
  tagIds: readonly string[];
}

const extraFieldNames: readonly string[] = Object.values(ContactExtraFieldNames);

function toContactItem({ id, basicInfo, extraFields = {}, tagIds }: ContactToSave) {
  const { email, name, firstName, middleName, lastName } = basicInfo;
  const fieldList = Object.entries(extraFields)
    .filter(([field, value]) => value != null && extraFieldNames.includes(field))
    .map(([field, value]) => ({
      name: field,
      value: typeof value === 'string' ? value : JSON.stringify(value),
    }));
  return {
    fieldList,
    tagIdList: tagIds,
    baseInfo: { email, name },
    email,
    middleName,
    firstName,
    lastName,
    name,
    id: id || null,
  };
}

const savedContact = z.object({ data: z.object({ id: z.string() }) });

export async function saveContact(
  deps: SdkDeps,
  contact: ContactToSave,
): Promise<EitherResult<{ contactId: string }>> {
  const response = await deps.requestClient.request('ContactsSaveContact', {
    ...(await getContactStorage(deps)),
    itemData: JSON.stringify(toContactItem(contact)),
  });
  const saved = checkResponse('ContactsSaveContact', response, savedContact);
  if (saved.isErr()) return saved;
  const contactId = saved.value.data.id;
  deps.globalEventBus.emit('ContactListRefresh', {});
  deps.globalEventBus.emit('ContactUpdate', { contactId, email: contact.basicInfo.email });
  deps.globalEventBus.emit('UpdateContactsNum', {});
  return ok({ contactId });
}

export async function batchSaveContacts(
  { requestClient, globalEventBus }: SdkDeps,
  { contactsDataList }: { contactsDataList: readonly ContactToSave[] },
): Promise<EitherResult<undefined>> {
  const response = await requestClient.request('ContactsBatchSaveContact', {
    personalContacts: JSON.stringify(contactsDataList.map(toContactItem)),
  });
  if (response.isErr()) return response;
  globalEventBus.emit('ContactListRefresh', {});
  for (const { id = '', basicInfo } of contactsDataList) {
    globalEventBus.emit('ContactUpdate', { contactId: id, email: basicInfo.email });
  }
  globalEventBus.emit('UpdateContactsNum', {});
  return ok();
}

export async function removePersonalContacts(
  deps: SdkDeps,
  { contactIds }: { contactIds: readonly string[] },
): Promise<EitherResult<undefined>> {
  const response = await deps.requestClient.request('ContactRemoveContact', {
    ...(await getContactStorage(deps)),
    opTarget: JSON.stringify({ items: contactIds }),
    op: RemoveContactOpType.Remove,
  });
  if (response.isErr()) return response;
  deps.globalEventBus.emit('ContactListItemsRemove', { contactIds });
  deps.globalEventBus.emit('UpdateContactsNum', {});
  return ok();
}
