import type {
  ClientPasswordOnOffSettings,
  NumericBoolean,
  SecurityOperationTypes,
} from 'corvane-interface';

type Empty = Record<string, never>;
type ImageCode = { checkCode: string; checkCodeKey: string };
type Answers = { answerone: string; answertwo: string };

/** Passwords, identity checks, devices and access tokens. */
export interface AccountSecurityRequests {
  SettingsGetAccountSecurityInfo(parameters: Empty): AccountSecurityInfo;
  SettingsGetCancelAccountUrl(parameters: Empty): { url: string };

  SettingsGetSecurityQuestions(parameters: Empty): { questions?: string[] };
  SettingsSetAccountSecurityQuestions(
    parameters: Answers & { questionone: string; questiontwo: string },
  ): unknown;
  SettingsClearSecurityQuestions(parameters: Empty): unknown;
  SettingsGetVerificationCodeInfo(parameters: Empty): { checkCodeKey: string; imagePath: string };
  SettingsValidateIdentifyByQuestions(
    parameters: Answers & ImageCode & { operateType: SecurityOperationTypes },
  ): unknown;

  SettingsGetSecurityMobile(parameters: Empty): { securityMobile?: string };
  SettingsBindSecurityMobile(parameters: { mobile: string; code: string }): unknown;
  SettingsUnbindSecurityMobile(parameters: { code?: string }): unknown;
  SettingsSendDynamicCode(parameters: {
    operateType: SecurityOperationTypes;
    mobile?: string;
  }): unknown;
  SettingsValidateDynamicCode(parameters: {
    operateType: SecurityOperationTypes;
    code: string;
  }): unknown;
  SettingsCheckMobileValidationRequired(parameters: { operateType: SecurityOperationTypes }): {
    required: boolean;
  };

  SettingsSensitiveOperation(parameters: { action: SensitiveAction }): {
    entranceURL: string;
    authKey: string;
  };
  SettingsSaveSecurityCheckResult(parameters: {
    authKey: string;
    temporaryAccessToken: string;
  }): unknown;

  SettingsValidateLoginPassword(parameters: { password: string }): unknown;
  SettingsUpdatePasswordWithVerificationCode(
    parameters: ImageCode & { origPassword: string; password: string },
  ): unknown;

  SettingsGenerateClientPassword(parameters: Empty): { dynamicPasswd: string };
  SettingsGetClientPasswordList(parameters: Empty): {
    dataList?: { dpId: string; description: string; createTime: string }[];
  };
  SettingsAddClientPassword(parameters: { description: string; dynamicPasswd: string }): unknown;
  SettingsRemoveClientPassword(parameters: { dpId: string }): unknown;
  SettingsUpdateClientPasswordEnabledStatus(parameters: {
    clientPasswdOnOffSettings: NumericBoolean;
  }): unknown;
  SettingsV2GetClientPasswordList(parameters: Empty): { items?: ClientPasswordEntry[] };
  SettingsV2AddClientPassword(parameters: {
    password: string;
    description: string;
    expireTime: string;
  }): unknown;
  SettingsV2UpdateClientPassword(parameters: {
    itemId: string;
    description: string;
    expireTime: string;
  }): unknown;
  SettingsV2RemoveClientPassword(parameters: { itemId: string }): unknown;

  SettingsGetMfaSettings(parameters: Empty): {
    mfaEnabled: boolean;
    allowDisableMfa: boolean;
    mfaMethods?: { type: string; enabled: boolean }[];
  };
  SettingsUpdateMfaSettings(parameters: { mfaEnabled: boolean }): unknown;
  SettingGetOtpList(parameters: Empty): { totpMethods?: OtpMethod[] };
  SettingRemoveOtp(parameters: { totpMethodId: string }): unknown;

  SettingsGetWechatInfo(parameters: Empty): {
    accounts?: WechatAccount[];
    wechatEnabled: boolean;
    wechatQrCode: string;
  };
  SettingsUnbindWechat(parameters: { wechatOpenId: string }): unknown;

  SettingGetDeviceList(parameters: Empty): { devices?: Device[] };
  SettingUpdateDeviceTrust(parameters: { deviceId: string; trust: boolean }): unknown;
  SettingSetDeviceCustomName(parameters: { deviceId: string; deviceCustomName: string }): unknown;
  SettingLogoutAllDevices(parameters: Empty): unknown;

  GetMcpTokens(parameters: Empty): { tokens?: McpToken[]; url?: string };
  /** `expireIn` is in seconds. */
  CreateMcpToken(parameters: { comment: string; expireIn?: number }): {
    token: McpToken & { value: string };
  };
  DeleteMcpToken(parameters: { id: string }): unknown;
}

export type SensitiveAction = 'auth' | 'updatePassword';

// All times below are ISO 8601 strings.

export interface AccountSecurityInfo {
  question1?: string;
  question2?: string;
  clientPasswordStatus: ClientPasswordOnOffSettings;
  passwordUpdateTime?: string;
}

export interface ClientPasswordEntry {
  id: string;
  description: string;
  createTime: string;
  /** Second generation only. The epoch instant means never. */
  expireTime?: string;
}

export interface OtpMethod {
  id: string;
  name: string;
  createTime: string;
}

export interface WechatAccount {
  wechatOpenId: string;
  nickname: string;
}

export interface Device {
  deviceId: string;
  deviceName: string;
  deviceCustomName?: string;
  ip: string;
  lastLoginTime: string;
  trust: boolean;
  isCurrent: boolean;
}

export interface McpToken {
  id: string;
  comment: string;
  createTime: string;
  expireTime: string;
}
