import isEmail from 'validator/lib/isEmail.js';

/** No length limit applies, since the addresses of mail groups can exceed it. */
export function isValidRecipientAddress(address: string | undefined): boolean {
  return address !== undefined && isEmail(address, { ignore_max_length: true });
}
