/*
 * Decides from a mail's headers and extra data whether its body is encrypted or confidential. Both
 * predicates read the same S/MIME entry through one decoder, but they part ways on an entry that
 * can't be read: `isMailBodySmimeEncrypted` says no, while `hasProtectedBody` says yes.
 */
import type { CoreApiMail } from 'corvane-incremental-sync';
import { jsonParse } from 'corvane-spec';
import { z } from 'zod';

export const smimeBodyCryptoKey = 'x-tervix-smime-body-crypto';
export const confidentialIdentityHeader = 'x-tervix-confidentiality-identity';
export const attachmentCryptoKeyHeader = 'x-tervix-attachment-crypto-key-id';

type Fields = Readonly<Record<string, unknown>>;

const bodyCrypto = z.object({ algorithm: z.string() });

/**
 * Broken JSON is logged by its length alone, so its content stays out of the log. Valid JSON
 * without a text `algorithm` gives undefined silently.
 */
export function decodeSmimeBodyCryptoAlgorithm(json: string): string | undefined {
  const parsed = jsonParse(json);
  if (parsed.isOk()) return bodyCrypto.safeParse(parsed.value).data?.algorithm;
  console.error(`JSON parse failed when decoding smime-body-crypto of ${json.length} characters`);
  return undefined;
}

export function isMailBodySmimeEncrypted(extData: Fields | undefined): boolean {
  const entry = extData?.[smimeBodyCryptoKey];
  const algorithm = typeof entry === 'string' ? decodeSmimeBodyCryptoAlgorithm(entry) : undefined;
  return algorithm !== undefined && algorithm !== 'plain';
}

/** Whether a body must stay out of the cache and the search index. Unreadable S/MIME data counts. */
export function hasProtectedBody({
  extendHeaders = {},
  extData = {},
  confidentialityForSave,
}: Pick<CoreApiMail, 'extData' | 'confidentialityForSave'> & { extendHeaders?: Fields }): boolean {
  const smime = extData[smimeBodyCryptoKey];
  // Only a text entry such as `{"algorithm":"plain"}` passes. Any other type of value, broken JSON
  // or another algorithm leaves this false.
  const isSmimePlain =
    typeof smime === 'string' && decodeSmimeBodyCryptoAlgorithm(smime) === 'plain';
  // The first two headers must be exactly the text '1', but the identity header counts by its mere
  // presence, even when it is empty.
  return (
    extendHeaders['x-tervix-confidentiality-mail'] === '1' ||
    extendHeaders['x-tervix-p2p-encryption'] === '1' ||
    confidentialIdentityHeader in extendHeaders ||
    confidentialityForSave != null ||
    (smime !== undefined && !isSmimePlain)
  );
}
