import type { SmimeSendMailConfig } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import type { CoreSDK } from '#web/hooks/index.ts';

export interface SenderIdentity {
  email: string;
  hasCertificate: boolean;
  /** False also for a certificate that has expired. */
  canProveSender: boolean;
  /** What the user has chosen in the settings for new mail from this address. */
  defaults: SmimeSendMailConfig;
}

export async function loadSenderIdentity(
  settingsSDK: CoreSDK['settingsSDK'],
  email: string,
): Promise<EitherResult<SenderIdentity>> {
  const loaded = await settingsSDK.getEmailActiveIdentityDetail({ email });
  return loaded.applyOnOk(({ identityDetail, signatureEnabled, encryptEnabled }) => {
    const hasCertificate = identityDetail !== undefined;
    const defaults = {
      signatureEnabled: hasCertificate && (signatureEnabled || encryptEnabled),
      encryptEnabled: hasCertificate && encryptEnabled,
    };
    const canProveSender = !!identityDetail && Date.parse(identityDetail.notAfter) > Date.now();
    return { email, hasCertificate, canProveSender, defaults };
  });
}
