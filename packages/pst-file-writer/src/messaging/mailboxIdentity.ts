import { type PropertyRecord, property } from '../ltp/property.ts';
import { encodeSmtpEntryId } from './smtpEntryId.ts';

/** A person or list as a mail names them; either text may be empty. */
export interface MailboxIdentity {
  name: string;
  emailAddress: string;
}

/** Under which properties an object keeps the identity of one mailbox. */
export interface MailboxIdentityPropertyIds {
  displayName: number;
  addressType: number;
  emailAddress: number;
  entryId?: number;
  recordKey?: number;
  searchKey?: number;
  smtpAddress?: number;
}

export function getMailboxDisplayName({ name, emailAddress }: MailboxIdentity): string {
  return name || emailAddress;
}

/** The properties that tell who a mailbox is; without an address, only what it is called. */
export function createMailboxIdentityProperties(
  identity: MailboxIdentity,
  propertyIds: MailboxIdentityPropertyIds,
): PropertyRecord[] {
  const { emailAddress } = identity;
  const name = getMailboxDisplayName(identity);
  const displayName = name === '' ? [] : [property.unicode(propertyIds.displayName, name)];
  if (emailAddress === '') return displayName;

  const { entryId, recordKey, searchKey, smtpAddress } = propertyIds;
  const properties = [
    ...displayName,
    property.unicode(propertyIds.addressType, 'SMTP'),
    property.unicode(propertyIds.emailAddress, emailAddress),
  ];
  const encodedId = encodeSmtpEntryId({ name, emailAddress });
  if (entryId) properties.push(property.binary(entryId, encodedId));
  if (recordKey) properties.push(property.binary(recordKey, encodedId));
  if (searchKey) {
    const encodedKey = Buffer.from(`SMTP:${emailAddress.toUpperCase()}\0`);
    properties.push(property.binary(searchKey, encodedKey));
  }
  if (smtpAddress) properties.push(property.unicode(smtpAddress, emailAddress));
  return properties;
}
