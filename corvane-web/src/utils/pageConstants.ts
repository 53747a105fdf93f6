/** The application id under which pages keep what belongs to a user. */
export const webmailLocalStorageId = 'webmail';

/** The client id of the WeChat official account. */
export const wechatOfficialClientId = 'wechat_officialaccount';
