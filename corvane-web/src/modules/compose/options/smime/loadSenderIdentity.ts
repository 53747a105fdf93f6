import type { SmimeSendMailConfig } from 'corvane-core-sdk';
import type { CoreSDK } from '#web/hooks/index.ts';

export interface SenderIdentity {
  email: string;
  hasCertificate: boolean;
  /** What the user has chosen in the settings for new mail from this address. */
  defaults: SmimeSendMailConfig;
}

/** Resolves to undefined if the settings can't be read. */
export async function loadSenderIdentity(
  settingsSDK: CoreSDK['settingsSDK'],
  email: string,
): Promise<SenderIdentity | undefined> {
  const loaded = await settingsSDK.getEmailActiveIdentityDetail({ email });
  if (loaded.isErr()) return undefined;
  const { identityDetail, signatureEnabled, encryptEnabled } = loaded.value;
  const hasCertificate = identityDetail !== undefined;
  const defaults = {
    signatureEnabled: hasCertificate && (signatureEnabled || encryptEnabled),
    encryptEnabled: hasCertificate && encryptEnabled,
  };
  return { email, hasCertificate, defaults };
}
