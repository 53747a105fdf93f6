/*
 * Supplies a self-signed certificate and its key, generating the pair on the first call and
 * reading the files on later ones.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { generate } from 'selfsigned';

const lifetimeMilliseconds = 825 * 24 * 60 * 60 * 1000;

/** The certificate for this machine's own names; made once, then kept with the service's state. */
export async function localCertificate(directory: string) {
  const certificateFile = join(directory, 'certificate.pem');
  const keyFile = join(directory, 'certificate-key.pem');
  if (!existsSync(certificateFile)) {
    const made = await generate([{ name: 'commonName', value: 'localhost' }], {
      keyType: 'ec',
      notAfterDate: new Date(Date.now() + lifetimeMilliseconds),
    });
    // The key goes first, because only the certificate's existence is checked: a stop between the
    // two writes leaves no certificate, and the next call makes both again.
    writeFileSync(keyFile, made.private, { mode: 0o600 });
    writeFileSync(certificateFile, made.cert);
  }
  return { certificateFile, cert: readFileSync(certificateFile), key: readFileSync(keyFile) };
}
