/** The form in which every spelling of one address is the same. */
export function accountKey(email: string): string {
  return email.trim().toLowerCase();
}
