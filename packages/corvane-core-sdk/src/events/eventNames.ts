import type { GlobalEvents } from './globalEvents.ts';

export type GlobalEventName = keyof GlobalEvents;

function nameTable<const Name extends GlobalEventName>(names: readonly Name[]) {
  return Object.fromEntries(names.map((name) => [name, name])) as { readonly [N in Name]: N };
}

/** The events that the refresh loop delivers from the service. */
export const PushEventName = nameTable([
  'MailIncrementUpdate',
  'MailboxQuotaUpdate',
  'AccessTokenUpdate',
  'ServerTaskListUpdate',
  'CalendarEventUpdate',
  'MailTagUpdate',
  'MailFolderIdUpdate',
  'MailReadStatusUpdate',
  'MailNavigationUpdate',
  'UserSettingUpdate',
  'QuarantineMailListUpdate',
  'QuarantineAuthorizedListUpdate',
  'MigrationTaskListUpdate',
  'BusinessSignatureChanged',
  'MailReplyStatusUpdate',
  'MailForwardStatusUpdate',
  'WechatOfficialAccountBindStateChange',
]);
export type PushEventName = keyof typeof PushEventName;

/** Every event of an account's bus. Each value equals its key. */
export const GlobalEventName: { readonly [Name in GlobalEventName]: Name } = {
  ...PushEventName,
  ...nameTable([
    'SessionReadStatusUpdate',
    'SessionTagLocalUpdate',
    'SessionDeleteUpdate',
    'MailProcessReceipt',
    'MailDraftUpdate',
    'MailListForceUpdate',
    'MailDisplayNameShowModeChange',
    'MailAuditItemsRemove',
    'CreateAsyncMoveMailsTask',
    'MailNavigationTagPartialUpdate',

    'AppLanguageChanged',
    'BusinessSignatureInfoUpdate',
    'MigrationTaskUpdate',

    'CalendarEventDetailPartialUpdate',
    'CalendarEventTagsPartialUpdate',

    'DriveFilesAdd',
    'DriveFilesDelete',
    'DriveFolderAdd',
    'DriveFileInfoChange',
    'DriveFilesCopy',
    'DriveFilesMove',

    'NewContactFolder',
    'RemoveContactFolder',
    'AcceptSharedContactFolder',
    'ContactsImport',
    'UpdateContactsNum',
    'ContactListRefresh',
    'ContactListItemsRemove',
    'ContactUpdate',
    'ContactClearRecentRecipientList',
    'VipContactAdd',
    'VipContactsRemove',
    'MailGroupInfoUpdate',
    'MailGroupMembersRefresh',
    'GroupCreate',
    'GroupDelete',
    'GroupRename',
    'GroupExit',
    'GroupAdministratorsUpdate',
    'GroupMembersUpdate',

    'BlackListAdd',
    'WhiteListAdd',
    'BlackListDelete',
    'WhiteListDelete',
    'BlackListClear',
    'WhiteListClear',
    'ClientPasswordAdd',
    'ClientPasswordUpdate',
    'ClientPasswordRemove',
    'ClientPasswordEnabledStatusUpdate',
    'SecurityQuestionsUpdate',
    'SecurityMobileBind',
    'SecurityMobileUnbind',
    'OtpRemove',
    'DeviceTrustStatusUpdate',
    'DeviceCustomNameSet',
    'MailFilterRuleAddOrUpdate',
    'MailFilterRuleMove',
    'UserMessageRuleAddOrUpdate',
    'UserMessageRuleMove',
    'UserMessageRulesRemove',
    'SecurityQuestionsClear',
    'PopAccountsUpdate',
    'MailFilterRuleStatusUpdate',
    'MailFilterRulesRemove',
    'UserMessageRuleStatusUpdate',
    'PersonalSignatureItemUpdate',
    'PersonalSignatureItemsRemove',
    'SMIMEIdentityAdd',
    'SMIMEIdentityDelete',
    'SMIMEConfigUpdate',
    'McpTokenCreate',
    'McpTokenDelete',
    'RecentTemplateListUpdated',
    'TemplatesUpdated',
  ]),
};

export function isGlobalEventName(name: string): name is GlobalEventName {
  return Object.hasOwn(GlobalEventName, name);
}
