import { bindDeps } from '../base/bindDeps.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { createServerTaskSDK } from '../serverTask/createServerTaskSDK.ts';
import { createComposeSDK } from './compose/createComposeSDK.ts';
import { createMailActionsSDK } from './mailActions/createMailActionsSDK.ts';
import { createMailAuditSDK } from './mailAuditList/createMailAuditSDK.ts';
import { createMailDetailSDK } from './mailDetail/createMailDetailSDK.ts';
import { createMailListSDK } from './mailList/createMailListSDK.ts';
import { createNavigationSDK } from './nav/createNavigationSDK.ts';
import { getMailSendStatus, getMailSendStatusRM } from './sendStatus/deliveryStatus.ts';

export function createMailSDK(deps: SdkDeps) {
  return {
    ...createNavigationSDK(deps),
    ...createMailDetailSDK(deps),
    ...createMailActionsSDK(deps),
    ...createServerTaskSDK(deps),
    ...createMailAuditSDK(deps),
    ...bindDeps(deps, { getMailSendStatus, getMailSendStatusRM }),
    ...createComposeSDK(deps),
    ...createMailListSDK(deps),
  };
}

export type MailSDK = ReturnType<typeof createMailSDK>;
