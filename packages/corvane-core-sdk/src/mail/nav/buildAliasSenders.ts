/** The account's own sender addresses. The main address remains when there is no other. */
export function buildAliasSenders({
  loginEmail,
  mainEmail,
  isLoginEmailAlias,
  aliases = [],
  mainAccountEnable,
}: {
  loginEmail: string | undefined;
  mainEmail: string | undefined;
  isLoginEmailAlias: boolean;
  aliases: readonly string[] | undefined;
  mainAccountEnable: boolean;
}): { email: string }[] {
  if (!loginEmail || !mainEmail) return [];
  const emails = new Set(isLoginEmailAlias ? [loginEmail, ...aliases] : aliases);
  if (!mainAccountEnable) emails.delete(mainEmail);
  if (emails.size === 0) emails.add(mainEmail);
  return [...emails].map((email) => ({ email }));
}
