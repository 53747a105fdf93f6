/** The application id under which pages keep what belongs to a user. */
export const webmailLocalStorageId = 'webmail';

export const wechatOfficialClientId = 'wechat_officialaccount';

/** The id of the page's main script element. */
export const MainModuleScriptId = 'corvane-main-module';

/** The download page of the messaging product's desktop application. */
export const DownloadPallwickURL = 'https://www.pallwick.example/download';

export const DocumentationOrigin = 'https://help.corvane.example';
