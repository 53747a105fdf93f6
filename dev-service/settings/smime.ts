/*
 * Reads S/MIME certificates from PKCS #12 files and defines the record that holds them for each
 * address. readPkcs12 decrypts the file, collects its keys and certificates, and picks the
 * certificate that fits a key and names the address. The result describes the certificate; the
 * private key is used for matching and not returned.
 */
import { createPrivateKey, X509Certificate } from 'node:crypto';
import type { SmimeConfig, SmimeIdentity } from 'corvane-request-routes';
import type Forge from 'node-forge';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { defineRecord } from './defineRecord.ts';

/**
 * Lower case makes every spelling of an address share one record.
 */
export const smimeOf = (email: string) =>
  defineRecord<{ identities: SmimeIdentity[]; config: SmimeConfig }>(
    `smime:${email.toLowerCase()}`,
    {
      identities: [],
      config: { signatureEnabled: false, encryptEnabled: false },
    },
  );

/** Opens a PKCS #12 file and returns the certificate that belongs to its private key. */
export async function readPkcs12(
  content: Buffer,
  password: string,
  email: string,
): Promise<SmimeIdentity> {
  // Loaded on first use: most runs of the service never need it.
  const { default: forge } = await import('node-forge');
  // The library hands out bytes as a string with one character per byte; any encoding but 'binary'
  // would alter those above 127.
  const toDer = (value: Forge.asn1.Asn1) =>
    Buffer.from(forge.asn1.toDer(value).getBytes(), 'binary');
  let bags: Forge.pkcs12.Bag[];
  try {
    const file = forge.pkcs12.pkcs12FromAsn1(
      forge.asn1.fromDer(content.toString('binary')),
      password,
    );
    bags = file.safeContents.flatMap(({ safeBags }) => safeBags);
  } catch (error) {
    // The library's message is the one sign that tells a wrong password from a damaged file.
    throw /password/i.test(String(error))
      ? new ServiceRefusal('smime.wrongPassword', 'The password does not open this file.')
      : new ServiceRefusal('smime.invalidFile', 'This is not a PKCS #12 file.');
  }

  // The library decodes RSA only, and leaves other keys and certificates as ASN.1.
  const { certBag, keyBag, pkcs8ShroudedKeyBag } = forge.pki.oids;
  const keys = bags
    .filter(({ type }) => type === keyBag || type === pkcs8ShroudedKeyBag)
    .map(({ key, asn1 }) =>
      createPrivateKey(
        key ? forge.pki.privateKeyToPem(key) : { key: toDer(asn1), format: 'der', type: 'pkcs8' },
      ),
    );
  const certificate = bags
    .filter(({ type }) => type === certBag)
    .map(
      ({ cert, asn1 }) =>
        new X509Certificate(toDer(cert ? forge.pki.certificateToAsn1(cert) : asn1)),
    )
    .find((each) => keys.some((key) => each.checkPrivateKey(key)));
  if (!certificate)
    throw new ServiceRefusal('smime.noKey', 'The file holds no certificate with its private key.');
  if (!certificate.checkEmail(email)) {
    throw new ServiceRefusal('smime.wrongAddress', `The certificate was not issued for ${email}.`);
  }
  return {
    id: certificate.fingerprint256,
    subject: commonName(certificate.subject),
    issuer: commonName(certificate.issuer),
    notBefore: certificate.validFromDate.toISOString(),
    notAfter: certificate.validToDate.toISOString(),
  };
}

/**
 * Node puts each part of a name on its own line, hence the m flag. A name without a CN is shown
 * whole.
 */
const commonName = (name: string) => /^CN=(.*)$/m.exec(name)?.[1] ?? name;
