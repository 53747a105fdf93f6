/** The application id under which pages keep what belongs to a user. */
export const webmailLocalStorageId = 'webmail';
