import { MailGroupType } from '../entity/people/mailGroup.ts';
import { type LookupTable, lookupTable } from '../utils/lookupTable.ts';
import type { ValueOf } from '../utils/valueOf.ts';

/** Who may send to a mail group: anybody, its domain, its members, or those on a list. */
export const MailGroupAuthority = {
  ALL: '0',
  DOMAIN: '2',
  MAILGROUP: '3',
  WIHTELIST: '4',
} as const;
export type MailGroupAuthority = ValueOf<typeof MailGroupAuthority>;

const authorities: readonly [string, MailGroupAuthority][] = [
  ['ANYONE', MailGroupAuthority.ALL],
  ['SAME_ORGANIZATION', MailGroupAuthority.DOMAIN],
  ['GROUP_MEMBER', MailGroupAuthority.MAILGROUP],
  ['ONLY_ALLOWED_SENDER', MailGroupAuthority.WIHTELIST],
];

const types: readonly [string, MailGroupType][] = [
  ['STATIC', MailGroupType.Normal],
  ['DYNAMIC', MailGroupType.Dynamic],
  ['DEPARTMENT', MailGroupType.Department],
  ['USERGROUP', MailGroupType.ComboGroup],
];

/** The authority that the API gateway calls by another name. */
export const GatewayMailGroupAuthorityMap = lookupTable(authorities);

/** The API gateway's name of an authority. */
export const MailGroupAuthorityToGatewayMailGroupAuthorityMap = inverse(authorities);

/** The type that the API gateway calls by another name. */
export const GatewayMailGroupTypeToMailGroupMap = lookupTable(types);

/** The API gateway's name of a type. */
export const MailGroupTypeToGatewayMailGroupTypeMap = inverse(types);

function inverse(entries: readonly [string, string][]): LookupTable<string> {
  return lookupTable(entries.map(([gatewayName, value]) => [value, gatewayName]));
}
