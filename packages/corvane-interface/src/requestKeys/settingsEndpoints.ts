import { NumericBoolean } from '../utils/specialBoolean.ts';
import {
  gatewayPost,
  read,
  removal,
  repeatableWrite,
  webmail,
  withEffect,
  write,
} from './endpoint.ts';

/** General settings, signatures, forwarding, spam protection and mail rules. */
export const settingsEndpoints = {
  SettingsV2GetSettings: read(gatewayPost('v2/me/settings/get')),
  SettingsV2UpdateSettings: repeatableWrite(gatewayPost('v2/me/settings/update'), ['settings']),

  SettingGeneralAddPopAccount: write(webmail('setting/addPopAccount'), ['popAccountInfo']),
  SettingGeneralCloseInternetCalendar: repeatableWrite(webmail('setting/closeInternetCalendar'), [
    'internetCalendar',
  ]),
  SettingGeneralDeletePopAccount: removal(webmail('setting/deletePopAccount'), ['popAccount']),
  SettingGeneralGetAutoForwardSettings: read(webmail('setting/getAutoForwardSettings')),
  SettingGeneralGetAutoReply: read(webmail('setting/getAutoReply')),
  SettingGeneralGetConfigSetting: read(webmail('setting/getConfigSetting')),
  // With `isCreateNew`, a new calendar address replaces the present one.
  SettingGeneralGetInternetCalendar: withEffect(({ isCreateNew }) =>
    isCreateNew === NumericBoolean.False ? 'read' : 'write',
  )(webmail('setting/getInternetCalendar'), ['internetCalendar']),
  SettingGeneralGetPopAccounts: read(webmail('setting/getPopAccounts')),
  SettingGeneralGetPopPreset: read(webmail('setting/getPopPreset')),
  SettingGeneralGetSenders: read(webmail('setting/getSenders')),
  SettingGeneralSetAutoForwardSettings: repeatableWrite(webmail('setting/setAutoForwardSettings')),
  SettingGeneralSetAutoReply: repeatableWrite(webmail('setting/setAutoReply')),
  SettingGeneralUpdateClientAllowance: repeatableWrite(webmail('setting/updateClientAllowance')),
  SettingGeneralUpdatePopAccount: repeatableWrite(webmail('setting/updatePopAccount'), [
    'popAccountInfo',
  ]),
  SettingGeneralUpdatePopRetrieval: repeatableWrite(webmail('setting/updatePopRetrieval'), [
    'popAccount',
  ]),
  SettingGeneralUpdateSettings: repeatableWrite(webmail('setting/updateSettings'), ['allSettings']),
  SettingGeneralValidateAutoForwardAccount: write(webmail('setting/validateAutoForwardAccount')),

  GetBusinessSignatureList: read(webmail('setting/getBusinessSignatureList')),
  SaveBusinessSignatureInfo: repeatableWrite(webmail('setting/saveBusinessSignatureInfo')),
  SettingGeneralGetSignatureExt: read(webmail('setting/getSignatureExt')),
  SettingGeneralGetSignatureExtList: read(webmail('setting/getSignatureExtList')),
  SettingGeneralRemoveSignature: removal(webmail('setting/removeSignature'), ['signatureId']),
  SettingGeneralSaveSignatureExt: write(webmail('setting/saveSignatureExt'), ['defaultSignatures']),
  SettingGeneralSetSignatureStatusExt: repeatableWrite(webmail('setting/setSignatureStatusExt'), [
    'defaultSignatures',
  ]),

  SettingsAntiSpamAddBlackWhiteList: repeatableWrite(webmail('antiSpam/addBlackWhiteList'), [
    'isWhite',
  ]),
  SettingsAntiSpamClearBlackWhiteList: repeatableWrite(webmail('antiSpam/clearBlackWhiteList'), [
    'isWhite',
  ]),
  SettingsAntiSpamDelBlackWhiteList: removal(webmail('antiSpam/delBlackWhiteList'), ['isWhite']),
  SettingsAntiSpamGetAntiSpamSettings: read(webmail('antiSpam/getAntiSpamSettings')),
  SettingsAntiSpamGetBlackWhiteList: read(webmail('antiSpam/getBlackWhiteList')),
  SettingsAntiSpamSetAntiSpamSettings: repeatableWrite(webmail('antiSpam/setAntiSpamSettings')),

  SettingsApplyMailFilterForward: write(webmail('mailRule/applyMailFilterForward')),
  // Rules can forward mail.
  SettingsExecuteMailFilterRules: write(webmail('mailRule/executeMailFilterRules')),
  SettingsGetMailFilterRules: read(webmail('mailRule/getMailFilterRules')),
  SettingsMoveMailFilterRule: write(webmail('mailRule/moveMailFilterRule')),
  SettingsRemoveMailFilterRule: removal(webmail('mailRule/removeMailFilterRule'), ['filterId']),
  SettingsSaveMailFilterRule: write(webmail('mailRule/saveMailFilterRule'), ['requestJson']),
  SettingsUpdateMailFilterRuleStatus: repeatableWrite(
    webmail('mailRule/updateMailFilterRuleStatus'),
    ['filterId'],
  ),

  SettingsGetUserMessageRules: read(gatewayPost('v2/me/messageRules/list')),
  SettingsMoveUserMessageRule: write(gatewayPost('v2/me/messageRules/move')),
  SettingsRemoveUserMessageRules: removal(gatewayPost('v2/me/messageRules/remove'), ['ruleIds']),
  SettingsSaveUserMessageRule: write(gatewayPost('v2/me/messageRules/save'), ['rule']),
  SettingsSendUserMessageRuleForwardVerifyMail: write(
    gatewayPost('v2/me/messageRules/verifyForward'),
  ),
  SettingsSwitchUserMessageRule: repeatableWrite(gatewayPost('v2/me/messageRules/switch'), [
    'ruleId',
  ]),
};
