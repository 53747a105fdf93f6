const letters = '\\w!#$%&*+\\-/=?^{}|~`';
const addressAtStart = new RegExp(`^[${letters}][${letters}.]*@[${letters}]+\\.[${letters}]`);

/** Whether a text begins with an address in the mail service's own syntax. */
export function isCorvaneEmail(text: string | undefined): boolean {
  return text !== undefined && addressAtStart.test(text);
}
