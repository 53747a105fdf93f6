/**
 * Deletes what the views have stored for an account under its address. Drafts stay, whose databases
 * don't name it.
 */
export function deletePageState(accountId: string): void {
  const id = accountId.toLowerCase();
  const isOfAccount = (key: string) =>
    key.endsWith(`:${id}`) ||
    `${key}/`.includes(`/${id}/`) ||
    // Such as the search history, whose keys are lists.
    key.includes(`,${JSON.stringify(id)},`);
  for (const key of Object.keys(localStorage)) {
    if (isOfAccount(key.toLowerCase())) localStorage.removeItem(key);
  }
}
