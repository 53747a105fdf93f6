import { parseAddr } from './mail/index.ts';

const characterClasses = [/[0-9]/, /[a-z]/, /[A-Z]/, /[^0-9a-zA-Z]/];

/** Whether the mail service takes a new account password. */
export function isValidPassword({
  password,
  loginEmail,
}: {
  password: string;
  loginEmail: string;
}): boolean {
  const address = parseAddr(loginEmail);
  const account = address.isOk() ? address.value.localPart : loginEmail;
  return (
    password.length >= 8 &&
    password.length <= 64 &&
    !password.toLowerCase().includes(account.toLowerCase()) &&
    characterClasses.filter((characters) => characters.test(password)).length >= 3
  );
}
