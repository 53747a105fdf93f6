import { gatewayGet, gatewayPost, webmail } from './endpoint.ts';

/** The account itself: its configuration, logs, sharing, migration, connected applications and notices. */
export const accountEndpoints = {
  Features: gatewayPost('v2/me/features/list'),
  GetMe: gatewayGet('v2/me'),
  GetOrganizationSettings: gatewayPost('v2/organization/settings/get'),
  GetSsoTicket: gatewayPost('v2/me/ssoTickets/create'),
  GrayConfig: gatewayPost('v2/me/grayConfig/list'),

  GetBannerNoticeList: gatewayPost('v2/notices/listBanners'),
  GetBanStatus: gatewayPost('v2/me/banStatus/get'),
  GetVipCustomerServiceId: gatewayPost('v2/me/customerService/getToken'),
  GetWebMailNewFeatureInfo: gatewayPost('v2/notices/getNewFeatures'),
  ReportUserBehavior: gatewayPost('v2/me/behavior/report'),

  GetWatermarkImage: gatewayGet('v2/features/glyph-i'),
  WatermarkMailContent: gatewayPost('v2/features/glyph'),

  TranslatorDetectLanguage: gatewayPost('v2/translator/detectLanguage'),
  TranslatorListLanguages: gatewayPost('v2/translator/listLanguages'),
  TranslatorTranslate: gatewayPost('v2/translator/translate'),

  AccountGetHistoryLoginList: webmail('accountLog/getHistoryLoginList'),
  AccountGetMailDeleteList: webmail('accountLog/getMailDeleteList'),
  AccountGetMailInList: webmail('accountLog/getMailInList'),
  AccountGetMailOutList: webmail('accountLog/getMailOutList'),
  AccountGetUserReports: gatewayPost('v2/me/reports/list'),
  GetLocationByIp: gatewayGet('v2/geolocation/ip'),

  AccountAcceptSelfServiceDelegate: gatewayPost('v2/me/delegates/accept'),
  AccountAddSharedMembers: gatewayPost('v2/sharedMailboxes/addMembers'),
  AccountDeleteSharedMembers: gatewayPost('v2/sharedMailboxes/deleteMembers'),
  AccountListSharedMembers: gatewayPost('v2/sharedMailboxes/listMembers'),
  AccountListSharedWithMe: gatewayPost('v2/sharedMailboxes/listSharedWithMe'),
  AccountUpdateSharedMembers: gatewayPost('v2/sharedMailboxes/updateMembers'),

  MigrateCreateTask: webmail('migrate/createTask'),
  MigrateGetCurrentAccount: webmail('migrate/getCurrentAccount'),
  MigrateGetFoldersV2: gatewayPost('v2/me/migrations/listFolders'),
  MigrateGetMigrationTasksV2: gatewayPost('v2/me/migrations/list'),
  MigrateGetProcessData: webmail('migrate/getProcessData'),
  MigrateGetWeChatLoginAvailable: webmail('migrate/getWeChatLoginAvailable'),
  MigrateGetWeChatLoginQrCode: webmail('migrate/getWeChatLoginQrCode'),
  MigrateGetWeChatScanResult: webmail('migrate/getWeChatScanResult'),
  MigrateStartTask: webmail('migrate/startTask'),
  MigrateUpdateMigrationTaskV2: gatewayPost('v2/me/migrations/update'),
  MigrateUpdateTask: webmail('migrate/updateTask'),

  CreateMcpToken: gatewayPost('v2/me/mcpTokens/create'),
  DeleteMcpToken: gatewayPost('v2/me/mcpTokens/delete'),
  DisconnectIntegratedApp: gatewayPost('v2/me/integratedApps/disconnect'),
  GetIntegratedAppAuthorization: gatewayPost('v2/me/integratedApps/getAuthorization'),
  GetMcpTokens: gatewayPost('v2/me/mcpTokens/list'),
  ListMemberIntegratedApps: gatewayPost('v2/me/integratedApps/list'),
  StartIntegratedAppAuthorization: gatewayPost('v2/me/integratedApps/startAuthorization'),
};
