import { gatewayGet, gatewayPost, read, webmail, write } from './endpoint.ts';

/** Passwords, devices, certificates, access policies, quarantine and the safety of links. */
export const securityEndpoints = {
  SettingsAddClientPassword: write(webmail('security/addClientPassword')),
  SettingsBindSecurityMobile: write(webmail('security/bindSecurityMobile')),
  SettingsCheckMobileValidationRequired: read(webmail('security/checkMobileValidationRequired')),
  SettingsClearSecurityQuestions: write(webmail('security/clearSecurityQuestions')),
  SettingsGenerateClientPassword: write(webmail('security/generateClientPassword')),
  SettingsGetAccountSecurityInfo: read(webmail('security/getAccountSecurityInfo')),
  SettingsGetCancelAccountUrl: read(webmail('security/getCancelAccountUrl')),
  SettingsGetClientPasswordList: read(webmail('security/getClientPasswordList')),
  SettingsGetMfaSettings: read(webmail('security/getMfaSettings')),
  SettingsGetSecurityMobile: read(webmail('security/getSecurityMobile')),
  SettingsGetSecurityQuestions: read(webmail('security/getSecurityQuestions')),
  SettingsGetVerificationCodeInfo: read(webmail('security/getVerificationCodeInfo')),
  SettingsGetWechatInfo: read(webmail('security/getWechatInfo')),
  SettingsRemoveClientPassword: write(webmail('security/removeClientPassword')),
  SettingsSaveSecurityCheckResult: write(webmail('security/saveSecurityCheckResult')),
  SettingsSendDynamicCode: write(webmail('security/sendDynamicCode')),
  SettingsSensitiveOperation: write(webmail('security/sensitiveOperation')),
  SettingsSetAccountSecurityQuestions: write(webmail('security/setAccountSecurityQuestions')),
  SettingsUnbindSecurityMobile: write(webmail('security/unbindSecurityMobile')),
  SettingsUnbindWechat: write(webmail('security/unbindWechat')),
  SettingsUpdateClientPasswordEnabledStatus: write(
    webmail('security/updateClientPasswordEnabledStatus'),
  ),
  SettingsUpdateMfaSettings: write(webmail('security/updateMfaSettings')),
  SettingsUpdatePasswordWithVerificationCode: write(
    webmail('security/updatePasswordWithVerificationCode'),
  ),
  SettingsValidateDynamicCode: write(webmail('security/validateDynamicCode')),
  SettingsValidateIdentifyByQuestions: write(webmail('security/validateIdentifyByQuestions')),
  SettingsValidateLoginPassword: write(webmail('security/validateLoginPassword')),

  SettingsV2AddClientPassword: write(gatewayPost('v2/me/clientPasswords/add')),
  SettingsV2GetClientPasswordList: read(gatewayPost('v2/me/clientPasswords/list')),
  SettingsV2RemoveClientPassword: write(gatewayPost('v2/me/clientPasswords/remove')),
  SettingsV2UpdateClientPassword: write(gatewayPost('v2/me/clientPasswords/update')),

  SettingGetDeviceList: read(gatewayPost('v2/me/devices/list')),
  SettingGetOtpList: read(gatewayPost('v2/me/otpMethods/list')),
  SettingLogoutAllDevices: write(gatewayPost('v2/me/devices/logoutAll')),
  SettingRemoveOtp: write(gatewayPost('v2/me/otpMethods/remove')),
  SettingSetDeviceCustomName: write(gatewayPost('v2/me/devices/setCustomName')),
  SettingUpdateDeviceTrust: write(gatewayPost('v2/me/devices/updateTrust')),

  SettingGetSMIMEConfig: read(gatewayPost('v2/me/smime/getConfig')),
  SettingGetSMIMEIdentities: read(gatewayPost('v2/me/smime/identities/list')),
  SettingGetSMIMEIdentityDetail: read(gatewayPost('v2/me/smime/identities/get')),
  SettingRemoveSMIMEIdentity: write(gatewayPost('v2/me/smime/identities/remove')),
  SettingSubmitSMIMEIdentity: write(gatewayPost('v2/me/smime/identities/submit')),
  SettingUpdateSMIMEConfig: write(gatewayPost('v2/me/smime/updateConfig')),
  SettingUploadSMIMEIdentityToStagingArea: write(gatewayPost('v2/me/smime/identities/upload')),

  ConditionalAccessCheckMyAccesses: read(gatewayPost('v2/me/accesses/check')),
  GetQuarantineAccounts: read(gatewayPost('v2/me/quarantine/listAccounts')),
  GetQuarantineBatchMailNumber: read(
    gatewayGet(
      'v2/users/{email}/quarantine/messages/search',
      gatewayGet('v2/users/{email}/secureEmailGateway/quarantine/search'),
    ),
  ),
  OpenUrlBehavior: write(gatewayPost('v2/threatPolicy/urls/report')),
  ValidateUrl: read(gatewayPost('v2/threatPolicy/urls/validate')),
};
