/*
 * Finds names and usable addresses in stored properties, entry lists and transport headers. Each
 * candidate passes through `asEmail`, which turns whatever isn't shaped like an address into an
 * empty string, so callers can chain fallbacks with `||`.
 */
import type { Person } from 'corvane-spec';
import { decodeText } from '../format/codePages.ts';
import type { Properties } from '../format/Properties.ts';
import type { AddressProperties } from './propertyIds.ts';

const ONE_OFF_PROVIDER = '812b1fa4bea310199d6e00dd010f5402';
const ONE_OFF_UNICODE_FLAG = 0x8000;

/**
 * The first character may not be a slash, which rules out directory names such as "/O=X/CN=Y".
 */
export const asEmail = (address = '') =>
  /^[^\s/]\S{0,254}@\S{1,255}$/.test(address) ? address : '';

export function readAddress(properties: Properties, ids: typeof AddressProperties.from): Person {
  return {
    // Some mail programs quote an address that stands in for the name.
    name: properties.getString(ids.name).replace(/^'([^\s@]+@\S+)'$/, '$1'),
    email:
      asEmail(properties.getString(ids.smtpAddress)) || asEmail(properties.getString(ids.address)),
  };
}

/** Reads a list of entry ids. Entries that point into an address book carry no address. */
export function parseEntryList(list: Buffer, codePage: number | undefined): Person[] {
  const addresses: Person[] = [];
  for (let offset = 8; offset + 4 <= list.length; ) {
    const length = list.readUInt32LE(offset);
    const entry = list.subarray(offset + 4, offset + 4 + length);
    // Entries are padded to four bytes: a length of 30 moves the offset by 4 + 32. It grows by at
    // least 4 even for length 0, so the loop ends.
    offset += 4 + Math.ceil(length / 4) * 4;
    if (entry.length < 24 || entry.toString('hex', 4, 20) !== ONE_OFF_PROVIDER) continue;
    const strings =
      entry.readUInt16LE(22) & ONE_OFF_UNICODE_FLAG
        ? entry.toString('utf16le', 24)
        : decodeText(entry.subarray(24), codePage);
    // The second of the three strings is skipped.
    const [name = '', , address] = strings.split('\0');
    if (asEmail(address)) addresses.push({ name, email: asEmail(address) });
  }
  return addresses;
}

export function findFromHeaderAddress(headers: string): string {
  // Also takes in up to five folded lines, which begin with a space or tab.
  const value = /^From:(.{0,998}(?:\r?\n[ \t].{0,998}){0,5})/im.exec(headers)?.[1] ?? '';
  return asEmail(/<([^<>]*)>\s*$/.exec(value)?.[1] ?? value.trim());
}
