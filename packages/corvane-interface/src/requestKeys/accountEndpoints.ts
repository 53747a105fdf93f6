import {
  gatewayGet,
  gatewayPost,
  inAnyOrder,
  read,
  removal,
  repeatableWrite,
  webmail,
  write,
} from './endpoint.ts';

/** The account itself: its configuration, logs, sharing, migration, connected applications and notices. */
export const accountEndpoints = {
  Features: read(gatewayPost('v2/me/features/list')),
  GetMe: read(gatewayGet('v2/me')),
  GetOrganizationSettings: read(gatewayPost('v2/organization/settings/get')),
  GetSsoTicket: read(gatewayPost('v2/me/ssoTickets/create')),
  GrayConfig: read(gatewayPost('v2/me/grayConfig/list')),

  GetBannerNoticeList: read(gatewayPost('v2/notices/listBanners')),
  GetBanStatus: read(gatewayPost('v2/me/banStatus/get')),
  GetVipCustomerServiceId: read(gatewayPost('v2/me/customerService/getToken')),
  GetWebMailNewFeatureInfo: read(gatewayPost('v2/notices/getNewFeatures')),
  ReportUserBehavior: write(gatewayPost('v2/me/behavior/report')),

  GetWatermarkImage: read(gatewayGet('v2/features/glyph-i')),
  WatermarkMailContent: read(gatewayPost('v2/features/glyph')),

  TranslatorDetectLanguage: read(gatewayPost('v2/translator/detectLanguage')),
  TranslatorListLanguages: read(gatewayPost('v2/translator/listLanguages')),
  TranslatorTranslate: read(gatewayPost('v2/translator/translate')),

  AccountGetHistoryLoginList: read(webmail('accountLog/getHistoryLoginList')),
  AccountGetMailDeleteList: read(webmail('accountLog/getMailDeleteList')),
  AccountGetMailInList: read(webmail('accountLog/getMailInList')),
  AccountGetMailOutList: read(webmail('accountLog/getMailOutList')),
  AccountGetUserReports: read(gatewayPost('v2/me/reports/list')),
  GetLocationByIp: read(gatewayGet('v2/geolocation/ip')),

  AccountAcceptSelfServiceDelegate: write(gatewayPost('v2/me/delegates/accept')),
  AccountAddSharedMembers: write(gatewayPost('v2/sharedMailboxes/addMembers'), ['userIdOrEmail']),
  AccountDeleteSharedMembers: removal(gatewayPost('v2/sharedMailboxes/deleteMembers'), [
    'userIdOrEmail',
  ]),
  AccountListSharedMembers: read(gatewayPost('v2/sharedMailboxes/listMembers')),
  AccountListSharedWithMe: read(gatewayPost('v2/sharedMailboxes/listSharedWithMe')),
  AccountUpdateSharedMembers: repeatableWrite(gatewayPost('v2/sharedMailboxes/updateMembers'), [
    'userIdOrEmail',
  ]),

  MigrateCreateTask: write(webmail('migrate/createTask')),
  MigrateGetCurrentAccount: read(webmail('migrate/getCurrentAccount')),
  MigrateGetFoldersV2: read(gatewayPost('v2/me/migrations/listFolders')),
  MigrateGetMigrationTasksV2: read(gatewayPost('v2/me/migrations/list')),
  MigrateGetProcessData: read(webmail('migrate/getProcessData')),
  MigrateGetWeChatLoginAvailable: read(webmail('migrate/getWeChatLoginAvailable')),
  // A new code replaces the one that the user may be about to scan.
  MigrateGetWeChatLoginQrCode: write(webmail('migrate/getWeChatLoginQrCode')),
  // Starts the migration once the code is scanned.
  MigrateGetWeChatScanResult: repeatableWrite(webmail('migrate/getWeChatScanResult'), inAnyOrder),
  MigrateStartTask: write(webmail('migrate/startTask')),
  MigrateUpdateMigrationTaskV2: write(gatewayPost('v2/me/migrations/update')),
  MigrateUpdateTask: repeatableWrite(webmail('migrate/updateTask')),

  CreateMcpToken: write(gatewayPost('v2/me/mcpTokens/create')),
  DeleteMcpToken: removal(gatewayPost('v2/me/mcpTokens/delete'), ['id']),
  DisconnectIntegratedApp: removal(gatewayPost('v2/me/integratedApps/disconnect'), ['appCode']),
  GetIntegratedAppAuthorization: read(gatewayPost('v2/me/integratedApps/getAuthorization')),
  GetMcpTokens: read(gatewayPost('v2/me/mcpTokens/list')),
  ListMemberIntegratedApps: read(gatewayPost('v2/me/integratedApps/list')),
  StartIntegratedAppAuthorization: repeatableWrite(
    gatewayPost('v2/me/integratedApps/startAuthorization'),
    inAnyOrder,
  ),
};
