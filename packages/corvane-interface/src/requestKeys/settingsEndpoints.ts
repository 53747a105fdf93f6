import { NumericBoolean } from '../utils/specialBoolean.ts';
import { gatewayPost, read, webmail, withEffect, write } from './endpoint.ts';

/** General settings, signatures, forwarding, spam protection and mail rules. */
export const settingsEndpoints = {
  SettingsV2GetSettings: read(gatewayPost('v2/me/settings/get')),
  SettingsV2UpdateSettings: write(gatewayPost('v2/me/settings/update')),

  SettingGeneralAddPopAccount: write(webmail('setting/addPopAccount')),
  SettingGeneralCloseInternetCalendar: write(webmail('setting/closeInternetCalendar')),
  SettingGeneralDeletePopAccount: write(webmail('setting/deletePopAccount')),
  SettingGeneralGetAutoForwardSettings: read(webmail('setting/getAutoForwardSettings')),
  SettingGeneralGetAutoReply: read(webmail('setting/getAutoReply')),
  SettingGeneralGetConfigSetting: read(webmail('setting/getConfigSetting')),
  // With `isCreateNew`, a new calendar address replaces the present one.
  SettingGeneralGetInternetCalendar: withEffect(({ isCreateNew }) =>
    isCreateNew === NumericBoolean.False ? 'read' : 'write',
  )(webmail('setting/getInternetCalendar')),
  SettingGeneralGetPopAccounts: read(webmail('setting/getPopAccounts')),
  SettingGeneralGetPopPreset: read(webmail('setting/getPopPreset')),
  SettingGeneralGetSenders: read(webmail('setting/getSenders')),
  SettingGeneralSetAutoForwardSettings: write(webmail('setting/setAutoForwardSettings')),
  SettingGeneralSetAutoReply: write(webmail('setting/setAutoReply')),
  SettingGeneralUpdateClientAllowance: write(webmail('setting/updateClientAllowance')),
  SettingGeneralUpdatePopAccount: write(webmail('setting/updatePopAccount')),
  SettingGeneralUpdatePopRetrieval: write(webmail('setting/updatePopRetrieval')),
  SettingGeneralUpdateSettings: write(webmail('setting/updateSettings')),
  SettingGeneralValidateAutoForwardAccount: write(webmail('setting/validateAutoForwardAccount')),

  GetBusinessSignatureList: read(webmail('setting/getBusinessSignatureList')),
  SaveBusinessSignatureInfo: write(webmail('setting/saveBusinessSignatureInfo')),
  SettingGeneralGetSignatureExt: read(webmail('setting/getSignatureExt')),
  SettingGeneralGetSignatureExtList: read(webmail('setting/getSignatureExtList')),
  SettingGeneralRemoveSignature: write(webmail('setting/removeSignature')),
  SettingGeneralSaveSignatureExt: write(webmail('setting/saveSignatureExt')),
  SettingGeneralSetSignatureStatusExt: write(webmail('setting/setSignatureStatusExt')),

  SettingsAntiSpamAddBlackWhiteList: write(webmail('antiSpam/addBlackWhiteList')),
  SettingsAntiSpamClearBlackWhiteList: write(webmail('antiSpam/clearBlackWhiteList')),
  SettingsAntiSpamDelBlackWhiteList: write(webmail('antiSpam/delBlackWhiteList')),
  SettingsAntiSpamGetAntiSpamSettings: read(webmail('antiSpam/getAntiSpamSettings')),
  SettingsAntiSpamGetBlackWhiteList: read(webmail('antiSpam/getBlackWhiteList')),
  SettingsAntiSpamSetAntiSpamSettings: write(webmail('antiSpam/setAntiSpamSettings')),

  SettingsApplyMailFilterForward: write(webmail('mailRule/applyMailFilterForward')),
  SettingsExecuteMailFilterRules: write(webmail('mailRule/executeMailFilterRules')),
  SettingsGetMailFilterRules: read(webmail('mailRule/getMailFilterRules')),
  SettingsMoveMailFilterRule: write(webmail('mailRule/moveMailFilterRule')),
  SettingsRemoveMailFilterRule: write(webmail('mailRule/removeMailFilterRule')),
  SettingsSaveMailFilterRule: write(webmail('mailRule/saveMailFilterRule')),
  SettingsUpdateMailFilterRuleStatus: write(webmail('mailRule/updateMailFilterRuleStatus')),

  SettingsGetUserMessageRules: read(gatewayPost('v2/me/messageRules/list')),
  SettingsMoveUserMessageRule: write(gatewayPost('v2/me/messageRules/move')),
  SettingsRemoveUserMessageRules: write(gatewayPost('v2/me/messageRules/remove')),
  SettingsSaveUserMessageRule: write(gatewayPost('v2/me/messageRules/save')),
  SettingsSendUserMessageRuleForwardVerifyMail: write(
    gatewayPost('v2/me/messageRules/verifyForward'),
  ),
  SettingsSwitchUserMessageRule: write(gatewayPost('v2/me/messageRules/switch')),
};
