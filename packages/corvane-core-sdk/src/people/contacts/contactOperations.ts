import { type EitherResult, mayHaveArrived, ok } from 'corvane-err-utils';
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

type ContactItem = ReturnType<typeof toContactItem>;

/**
 * New contacts whose response got lost, by email address. The service may have created them, so a
 * second attempt must not create another. Each SDK instance has its own event bus.
 */
const unconfirmedContacts = new WeakMap<SdkDeps['globalEventBus'], Map<string, ContactItem>>();

/** The id of the contact that an earlier attempt has created, if it did. */
async function findCreatedContact(
  { requestClient, globalEventBus }: SdkDeps,
  { email: emailAddress }: ContactItem,
): Promise<EitherResult<string | undefined>> {
  const sent = unconfirmedContacts.get(globalEventBus)?.get(emailAddress);
  if (!sent) return ok(undefined);
  const found = await requestClient.request('ContactsGetContactInfoByEmailAddress', {
    emailAddress,
  });
  return found.applyOnOk(({ contactId, showName, otherInfo = {} }) => {
    // Another contact with this email address may have been there before.
    const isSame =
      showName === (sent.name || emailAddress) &&
      Object.keys(otherInfo).length === sent.fieldList.length &&
      sent.fieldList.every(({ name, value }) => otherInfo[name] === value);
    return isSame ? contactId : undefined;
  });
}

function noteUnconfirmedContact({ globalEventBus }: SdkDeps, item: ContactItem): void {
  const items = unconfirmedContacts.get(globalEventBus) ?? new Map<string, ContactItem>();
  unconfirmedContacts.set(globalEventBus, items.set(item.email, item));
}

const savedContact = z.object({ data: z.object({ id: z.string() }) });

export async function saveContact(
  deps: SdkDeps,
  contact: ContactToSave,
): Promise<EitherResult<{ contactId: string }>> {
  const item = toContactItem(contact);
  const created = item.id || !item.email ? ok(undefined) : await findCreatedContact(deps, item);
  if (created.isErr()) return created;
  const response = await deps.requestClient.request('ContactsSaveContact', {
    ...(await getContactStorage(deps)),
    itemData: JSON.stringify({ ...item, id: item.id ?? created.value ?? null }),
  });
  const saved = checkResponse('ContactsSaveContact', response, savedContact);
  if (saved.isErr()) {
    if (!item.id && mayHaveArrived(saved.value)) noteUnconfirmedContact(deps, item);
    return saved;
  }
  unconfirmedContacts.get(deps.globalEventBus)?.delete(item.email);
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
