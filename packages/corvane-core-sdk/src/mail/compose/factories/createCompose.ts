import { type EitherResult, err, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { MailDetail } from '../../mailDetail/index.ts';
import { type ComposeIdentity, ComposeMailRmV2 } from '../ComposeMailRmV2.ts';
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
import { type SendMailOption, SendMailType, type SmimeSendMailConfig } from '../sendMailData.ts';

export function createCompose(
  deps: ComposeDepsSource,
  prepare: PrepareCompose,
  identity?: ComposeIdentity,
): ComposeMailRmV2 {
  return new ComposeMailRmV2(deps, { id: crypto.randomUUID(), prepare, ...identity });
}

/** Fails for an encrypted mail that can't be read: its draft would be saved without its text. */
export async function loadReadableMail(
  { getMailDetailAsync }: SdkDeps,
  mailId: string,
): Promise<EitherResult<MailDetail>> {
  const loaded = await getMailDetailAsync({ mailId });
  const code = loaded.isOk() ? loaded.value.decryptionFailureCode : undefined;
  return code ? err({ code, reason: 'The encrypted mail can not be read.' }) : loaded;
}

/** What takes over the text of an S/MIME mail starts encrypted as well. */
export function inheritSmimeChoice({ smime }: MailDetail): SmimeSendMailConfig | undefined {
  const wasEncrypted = smime?.decryptedStatus === 'success';
  return wasEncrypted ? { signatureEnabled: true, encryptEnabled: true } : undefined;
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

/** Starts without any text, and needs nothing of the service. */
export const createEmptyCompose = (source: ComposeDepsSource): ComposeMailRmV2 =>
  createCompose(source, async (deps) =>
    ok(await prepareDefaults(deps, { type: SendMailType.NewMail })),
  );
