/*
 * Web Crypto makes the RSA key, which passes to node-forge as PKCS #8 bytes. Forge then signs the
 * certificate and packs it with the key under the password.
 */
import forge from 'node-forge';

/** A PKCS #12 file with a new key and a self-signed certificate for an email address. */
export async function createPkcs12({
  email,
  name,
  password,
}: Record<'email' | 'name' | 'password', string>): Promise<Uint8Array<ArrayBuffer>> {
  const algorithm = {
    name: 'RSA-PSS',
    hash: 'SHA-256',
    modulusLength: 2048,
    publicExponent: Uint8Array.of(1, 0, 1),
  };
  // The `true` makes the key extractable, without which `exportKey` would reject.
  const { privateKey } = await crypto.subtle.generateKey(algorithm, true, ['sign', 'verify']);
  const der = new Uint8Array(await crypto.subtle.exportKey('pkcs8', privateKey));
  // Forge reads binary strings with one character per byte, hence the conversion here and back at
  // the end.
  const key = forge.pki.privateKeyFromAsn1(forge.asn1.fromDer(forge.util.binary.raw.encode(der)));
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
  // The signature covers the fields set above, so it has to come last.
  certificate.sign(key, forge.md.sha256.create());
  const file = forge.pkcs12.toPkcs12Asn1(key, certificate, password);
  return new Uint8Array(forge.util.binary.raw.decode(forge.asn1.toDer(file).getBytes()));
}
