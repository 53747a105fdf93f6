import type { SmimeSendMailConfig } from 'corvane-core-sdk';
import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isNetworkFailure,
} from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import type { UserAgent } from '#web/hooks/index.ts';
import { handleSendMailResult } from '../../composer/handleSendMailResult.tsx';
import type { SenderIdentity } from './loadSenderIdentity.ts';

export const noSmime: SmimeSendMailConfig = { signatureEnabled: false, encryptEnabled: false };

interface SmimeSend {
  smimeComposeUserSetting: SmimeSendMailConfig;
  smimeSendMailConfig: SmimeSendMailConfig;
  /** Why the settings, which may ask for encryption, couldn't be read. */
  defaultsError: BasicError | undefined;
}

/** What a send applies of the mail's S/MIME choice, or else of the sender's defaults. */
export async function resolveSmimeSend({
  userChoice,
  loaded,
  lastChoice = noSmime,
  haveAllCertificates,
}: {
  userChoice: SmimeSendMailConfig | undefined;
  loaded: EitherResult<SenderIdentity>;
  /** Applies if the sender's defaults couldn't be read. */
  lastChoice?: SmimeSendMailConfig;
  haveAllCertificates: () => Promise<boolean>;
}): Promise<SmimeSend> {
  const sender = loaded.isOk() ? loaded.value : undefined;
  const chosen = userChoice ?? sender?.defaults ?? lastChoice;
  const canSign = sender?.hasCertificate ?? false;
  const encryptEnabled = canSign && chosen.encryptEnabled && (await haveAllCertificates());
  const signatureEnabled = canSign && (chosen.signatureEnabled || encryptEnabled);
  return {
    smimeComposeUserSetting: chosen,
    defaultsError: !userChoice && loaded.isErr() ? loaded.value : undefined,
    smimeSendMailConfig: { signatureEnabled, encryptEnabled },
  };
}

/** Resolves to undefined if the mail can't be encrypted as chosen and shouldn't leave without. */
export async function agreeOnSmime(
  { smimeComposeUserSetting: chosen, smimeSendMailConfig: applied, defaultsError }: SmimeSend,
  { t, ...userAgent }: { t: TFunction } & Pick<UserAgent, 'message' | 'alert' | 'confirm'>,
): Promise<SmimeSendMailConfig | undefined> {
  if (applied.encryptEnabled || !(chosen.encryptEnabled || defaultsError)) return applied;
  // Without a connection, the mail can't leave in any way. A timeout may concern the settings only.
  if (
    defaultsError &&
    isNetworkFailure(defaultsError.code) &&
    defaultsError.code !== GlobalErrCode.REQUEST_TIMEOUT
  ) {
    await handleSendMailResult({ sendResult: err(defaultsError), t, ...userAgent });
    return undefined;
  }
  const { isConfirmed } = await userAgent.confirm({
    title: t('misctext.prompt'),
    content: t(defaultsError ? 'smime.settings.unknown' : 'smime.encrypt.notMatch'),
    okText: t('smime.unencrypted.sendMail'),
    isFinal: true,
  });
  return isConfirmed ? applied : undefined;
}
