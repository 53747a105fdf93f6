/** The application id under which pages keep what belongs to a user. */
export const webmailLocalStorageId = 'webmail';

export const wechatOfficialClientId = 'wechat_officialaccount';
