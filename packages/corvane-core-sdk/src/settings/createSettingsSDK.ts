/*
 * Assembles the whole settings SDK of one account from the dependencies it is given. Reactive
 * models are handed out by getters that create them through factories, and plain operations are
 * bound to the dependencies so that callers pass only their own arguments. Sender lists,
 * signatures, the V2 store and the location lookup come from factories of their own. Everything
 * shares the same deps object, which is how an operation and a model come to use the same request
 * client and event bus.
 */
import { bindDeps } from '../base/bindDeps.ts';
import { createModelCache, getOrCreateModel } from '../base/createModelCache.ts';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import * as clientPasswordOperations from './accountSecurity/clientPasswordOperations.ts';
import * as identityChecks from './accountSecurity/identityChecks.ts';
import {
  AccountSecurityInfoReactiveModel,
  ClientPasswordListReactiveModel,
  OtpListReactiveModel,
  SecurityMobileReactiveModel,
  WechatInfoReactiveModel,
} from './accountSecurity/securityModels.ts';
import * as securityOperations from './accountSecurity/securityOperations.ts';
import { AntiSpamReactiveModel } from './antiSpam/AntiSpamReactiveModel.ts';
import { AutoForwardReactiveModel } from './autoForward/AutoForwardReactiveModel.ts';
import { AutoReplyReactiveModel } from './autoReply/AutoReplyReactiveModel.ts';
import * as avatarUpload from './avatar/avatarUpload.ts';
import { createBlackWhiteListSDK } from './blackWhiteList/createBlackWhiteListSDK.ts';
import {
  getClientAllowance,
  getConfigSetting,
  updateClientAllowance,
  updatePopSetting,
} from './clientAccess/clientAccess.ts';
import * as delegationOperations from './delegation/delegationOperations.ts';
import { DeviceListReactiveModel } from './devices/DeviceListReactiveModel.ts';
import * as deviceOperations from './devices/deviceOperations.ts';
import { InternetCalendarSettingsReactiveModel } from './internetCalendar/InternetCalendarSettingsReactiveModel.ts';
import { createLocationLookup } from './logs/createLocationLookup.ts';
import * as logLists from './logs/logLists.ts';
import * as userReports from './logs/userReports.ts';
import { MailFilterRuleListReactiveModel } from './mailFilterRules/MailFilterRuleListReactiveModel.ts';
import * as mailFilterRuleOperations from './mailFilterRules/mailFilterRuleOperations.ts';
import { McpTokenListReactiveModel } from './mcp/McpTokenListReactiveModel.ts';
import * as mcpTokenOperations from './mcp/mcpTokenOperations.ts';
import { MigrationListV2ReactiveModel } from './migration/MigrationListV2ReactiveModel.ts';
import * as migrationOperations from './migration/migrationOperations.ts';
import { PopAccountsReactiveModel } from './popAccounts/PopAccountsReactiveModel.ts';
import { getPopConfig } from './popAccounts/popPresets.ts';
import { updateSendAndReceiveSettings } from './sendAndReceive/updateSendAndReceiveSettings.ts';
import { SendersInfoReactiveModel } from './sendersInfo/SendersInfoReactiveModel.ts';
import { createSettingsV2Store } from './settingsV2/createSettingsV2Store.ts';
import { createSignaturesSDK } from './signatures/createSignaturesSDK.ts';
import { getEmailActiveIdentityDetail } from './smime/getEmailActiveIdentityDetail.ts';
import { SMIMEConfigReactiveModel, SMIMEIdentityListReactiveModel } from './smime/smimeModels.ts';
import * as smimeOperations from './smime/smimeOperations.ts';
import { UserMessageRuleListReactiveModel } from './userMessageRules/UserMessageRuleListReactiveModel.ts';
import * as userMessageRuleOperations from './userMessageRules/userMessageRuleOperations.ts';

/** Each getter returns the account's one model, except those of the reports, which start a new one. */
export function createSettingsSDK(deps: SdkDeps) {
  // Makes a getter for models that belong to one email address rather than to the account. Each
  // call creates its own cache, so the S/MIME configuration and the identity list of the same
  // address do not collide although both are stored under that address. The cache sits outside the
  // returned getter; creating it inside would give a new model at every read.
  function keepByEmail<Model extends { isDropFromCache: boolean; dropFromCache(): void }>(
    create: (email: string) => Model,
  ) {
    // The number of models and their idle time are limited here, because callers may ask for many
    // addresses, whereas keepModel serves getters that need just one model.
    const cache = createModelCache<Model>(deps, { maxSize: 10, maxIdleMs: 60_000 });
    // The same address is the cache key and the argument of the factory, so a model found under a
    // key was made for that address.
    return ({ email }: { email: string }) => getOrCreateModel(cache, email, () => create(email));
  }

  // The operation modules are spread whole, so each function they export becomes a public SDK
  // method under its own name, and a new export there widens this API. When two spreads contain
  // the same name, the later one replaces the earlier, so names must stay unique across the
  // modules. bindDeps fills in the first parameter: uploadNormalAsync(deps, query, file) is called
  // as uploadNormalAsync(query, file). The model getters receive arrow functions, not models,
  // which leaves the moment of creation to the cache. Both generations of client passwords use one
  // class and differ only in 'v1' and 'v2'.
  return {
    grayConfig: deps.grayConfig,
    settingsV2: createSettingsV2Store(deps),
    ...createBlackWhiteListSDK(deps),
    ...createSignaturesSDK(deps),
    ...bindDeps(deps, {
      ...avatarUpload,
      ...clientPasswordOperations,
      ...delegationOperations,
      ...deviceOperations,
      ...identityChecks,
      ...logLists,
      ...mailFilterRuleOperations,
      ...mcpTokenOperations,
      ...migrationOperations,
      ...securityOperations,
      ...smimeOperations,
      ...userMessageRuleOperations,
      ...userReports,
      getClientAllowance,
      getConfigSetting,
      getEmailActiveIdentityDetail,
      getPopConfig,
      updateClientAllowance,
      updatePopSetting,
      updateSendAndReceiveSettings,
    }),
    batchGetLocationByIp: createLocationLookup(deps),
    getAccountSecurityInfoRM: keepModel(deps, () => new AccountSecurityInfoReactiveModel(deps)),
    getAntiSpamSettingsRM: keepModel(deps, () => new AntiSpamReactiveModel(deps)),
    getAutoForwardRM: keepModel(deps, () => new AutoForwardReactiveModel(deps)),
    getAutoReplyRM: keepModel(deps, () => new AutoReplyReactiveModel(deps)),
    getClientPasswordListRM: keepModel(deps, () => new ClientPasswordListReactiveModel(deps, 'v1')),
    getClientPasswordListV2RM: keepModel(
      deps,
      () => new ClientPasswordListReactiveModel(deps, 'v2'),
    ),
    getDeviceListRM: keepModel(deps, () => new DeviceListReactiveModel(deps)),
    getInternetCalendarRM: keepModel(deps, () => new InternetCalendarSettingsReactiveModel(deps)),
    getMailFilterRuleListRM: keepModel(deps, () => new MailFilterRuleListReactiveModel(deps)),
    getMcpTokenListRM: keepModel(deps, () => new McpTokenListReactiveModel(deps)),
    getMigrationListV2RM: keepModel(deps, () => new MigrationListV2ReactiveModel(deps)),
    getOtpListRM: keepModel(deps, () => new OtpListReactiveModel(deps)),
    getPopAccountsRM: keepModel(deps, () => new PopAccountsReactiveModel(deps)),
    getSecurityMobileRM: keepModel(deps, () => new SecurityMobileReactiveModel(deps)),
    getSendersInfoRM: keepModel(deps, () => new SendersInfoReactiveModel(deps)),
    getUserMessageRuleListRM: keepModel(deps, () => new UserMessageRuleListReactiveModel(deps)),
    getWechatInfoRM: keepModel(deps, () => new WechatInfoReactiveModel(deps)),
    getSMIMEConfigRM: keepByEmail((email) => new SMIMEConfigReactiveModel(deps, email)),
    getSMIMEIdentityListRM: keepByEmail((email) => new SMIMEIdentityListReactiveModel(deps, email)),
  };
}

/**
 * Derived from the factory's return value, so a new member appears in the type without a second
 * declaration, and a renamed or removed one becomes a compile error for typed callers.
 */
export type SettingsSDK = ReturnType<typeof createSettingsSDK>;
