/*
 * Looks up recipients' certificates and remembers the last run, so that a repeated check asks only
 * for what is new or failed. An address without a certificate is a good result as well, which is
 * why a recheck needs `ignoreCache`.
 */
import { type EitherResult, ok } from 'corvane-err-utils';

type CertificateResult = EitherResult<{ detail?: unknown }>;

export interface RecipientCertificate {
  email: string;
  result: CertificateResult;
}

/**
 * A lookup can succeed and still find no certificate, so both conditions are needed.
 */
export function isUsable({ result }: RecipientCertificate): boolean {
  return result.isOk() && Boolean(result.value.detail);
}

/** Returns a check that requests only the addresses that its last run has no good result for. */
export function createCertificateCheck(
  getPublicKeys: (emails: string[]) => Promise<EitherResult<readonly CertificateResult[]>>,
) {
  let previous: RecipientCertificate[] = [];

  return async (
    recipientEmails: readonly string[],
    { ignoreCache = false } = {},
  ): Promise<EitherResult<RecipientCertificate[]>> => {
    // The set drops duplicates, then loses the addresses with a kept result. What remains is
    // requested.
    const emails = new Set(recipientEmails);
    const kept = ignoreCache
      ? []
      : previous.filter(({ email, result }) => emails.has(email) && result.isOk());
    for (const { email } of kept) emails.delete(email);

    // Results are matched to addresses by position. If this fails, `previous` stays as it was.
    const response = await getPublicKeys([...emails]);
    if (response.isErr()) return response;
    const fresh = [...emails].map((email, index) => ({
      email,
      result: response.value[index] ?? ok({}),
    }));
    previous = [...fresh, ...kept];
    return ok(previous);
  };
}
