import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { ComposeMailRmV2 } from '../ComposeMailRmV2.ts';
import type {
  ComposeDepsSource,
  ComposePreparation,
  PrepareCompose,
} from '../composePreparation.ts';
import {
  resolveDefaultSender,
  resolveReplyToField,
  resolveSenderSubscription,
} from '../recipients/senders.ts';
import type { SendMailOption } from '../sendMailData.ts';

/** A compose doesn't wait longer than this for its signature. */
export const signatureTimeoutMs = 1500;

export function createCompose(deps: ComposeDepsSource, prepare: PrepareCompose): ComposeMailRmV2 {
  return new ComposeMailRmV2(deps, { id: crypto.randomUUID(), prepare });
}

/** What every compose starts with: the default sender, the user's options and the identities. */
export async function prepareDefaults(
  deps: SdkDeps,
  sendMailOption: SendMailOption,
): Promise<ComposePreparation> {
  const from = await resolveDefaultSender(deps);
  const { saveToSendFolder, receiptAfterRead } = deps.getUserSettingRM().value.userSetting;
  return {
    sendMailOption,
    relatedMailIds: [],
    defaultValue: {
      from,
      replyTo: await resolveReplyToField(deps),
      saveToSendFolder,
      requireReceipt: receiptAfterRead,
    },
    senders: await resolveSenderSubscription(deps, sendMailOption.type, from),
  };
}
