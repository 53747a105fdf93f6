/*
 * Generates an RSA key, signs a certificate with it whose subject is also its issuer, and packs
 * both under the password.
 */
import { generateKeyPairSync } from 'node:crypto';
import forge from 'node-forge';

/** A PKCS #12 file with a new key and a self-signed certificate for an email address. */
export function createPkcs12({
  email,
  name,
  password,
}: Record<'email' | 'name' | 'password', string>): Uint8Array<ArrayBuffer> {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  // Forge can't use Node's key object, so the key crosses over as PKCS #1 PEM text.
  const key = forge.pki.privateKeyFromPem(
    privateKey.export({ type: 'pkcs1', format: 'pem' }).toString(),
  );
  const certificate = forge.pki.createCertificate();
  certificate.publicKey = forge.pki.setRsaPublicKey(key.n, key.e);
  certificate.serialNumber = '01';
  certificate.validity.notAfter = new Date('2099-01-01T00:00:00Z');
  const subject = [
    { name: 'commonName', value: name },
    { name: 'emailAddress', value: email },
  ];
  certificate.setSubject(subject);
  certificate.setIssuer(subject);
  certificate.sign(key, forge.md.sha256.create());
  const file = forge.pkcs12.toPkcs12Asn1(key, certificate, password);
  // Forge returns DER as a string with one character per byte. Decoding it as 'binary' keeps 0x82
  // one byte, where UTF-8 would make two of it.
  return new Uint8Array(Buffer.from(forge.asn1.toDer(file).getBytes(), 'binary'));
}
