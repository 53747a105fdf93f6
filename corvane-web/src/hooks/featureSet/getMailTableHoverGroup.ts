const FnvOffsetBasis = 0x811c9dc5;
const FnvPrime = 0x01000193;

/** The user's A/B group, which decides how soon the tools over a table in a mail open. */
export function getMailTableHoverGroup(email?: string): 'immediate' | 'delay_400ms' | undefined {
  const address = email?.trim().toLowerCase();
  if (!address) return undefined;
  let hash = FnvOffsetBasis;
  for (let index = 0; index < address.length; index++) {
    hash = Math.imul(hash ^ address.charCodeAt(index), FnvPrime);
  }
  return hash < 0 ? 'immediate' : 'delay_400ms';
}
