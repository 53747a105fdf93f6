import { generateKeyPairSync, randomBytes } from 'node:crypto';
import { hotp, keyPassword } from 'corvane-olym-crypto-sdk';
import type { LoadKeyResponse } from 'corvane-olym-crypto-sdk/development';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { defineRecord } from '../settings/defineRecord.ts';

interface MailKey {
  /** X25519, as PKCS#8 and SPKI in Base64. */
  privateKey: string;
  publicKey: string;
  /** In seconds since the epoch. */
  validEnd: number;
}

/** What a user reads protected mail with. */
const mailKey = defineRecord<{ key?: MailKey; isTakenAway?: boolean }>('mailKey', {});

/** By device: the secret of its one-time passwords, and the time step of the last one it used. */
const passwordSecrets = defineRecord<Record<string, { secret: string; lastStep?: number }>>(
  'mailKeyPasswordSecrets',
  {},
);

const yearInSeconds = 365 * 24 * 60 * 60;
const nowInSeconds = () => Math.floor(Date.now() / 1000);

/** Clocks differ, and a request takes its time. */
const toleratedSteps = 1;
/** How far back a password is recognised as an old one, rather than a wrong one. */
const rememberedSteps = 20;

/** The user's key, which is made when it is first needed. */
export function readMailKey(mailbox: Mailbox): MailKey | undefined {
  const known = mailKey.read(mailbox);
  if (known.key || known.isTakenAway) return known.key;
  const pair = generateKeyPairSync('x25519', {
    privateKeyEncoding: { type: 'pkcs8', format: 'der' },
    publicKeyEncoding: { type: 'spki', format: 'der' },
  });
  const key = {
    privateKey: pair.privateKey.toString('base64'),
    publicKey: pair.publicKey.toString('base64'),
    validEnd: nowInSeconds() + yearInSeconds,
  };
  mailKey.write(mailbox, { key });
  return key;
}

export function changeMailKey(mailbox: Mailbox, state: 'valid' | 'expired' | 'missing'): void {
  mailKey.write(mailbox, { isTakenAway: state === 'missing' });
  const key = readMailKey(mailbox);
  if (state === 'expired' && key) {
    mailKey.write(mailbox, { key: { ...key, validEnd: nowInSeconds() - 1 } });
  }
}

export function readPasswordSecret(mailbox: Mailbox, deviceId: string): string {
  const known = passwordSecrets.read(mailbox)[deviceId];
  if (known) return known.secret;
  const secret = randomBytes(20).toString('hex');
  passwordSecrets.patch(mailbox, { [deviceId]: { secret } });
  return secret;
}

/** Hands out the private key for a one-time password, which is then used up. */
export function loadMailKey(
  mailbox: Mailbox,
  { deviceId, password }: { deviceId: string; password: string },
): LoadKeyResponse {
  const device = passwordSecrets.read(mailbox)[deviceId];
  const currentStep = Math.floor(nowInSeconds() / keyPassword.timeStep);
  const steps = Array.from(
    { length: rememberedSteps + toleratedSteps + 1 },
    (_, index) => currentStep + toleratedSteps - index,
  );
  const step = steps.find(
    (each) => device && hotp(device.secret, each, keyPassword.digit).value === password,
  );
  if (!device || step === undefined) return { refusal: 'wrongPassword' };
  if (step <= (device.lastStep ?? 0)) return { refusal: 'usedPassword' };
  if (step < currentStep - toleratedSteps) return { refusal: 'expiredPassword' };
  passwordSecrets.patch(mailbox, { [deviceId]: { ...device, lastStep: step } });

  const key = readMailKey(mailbox);
  if (!key) return { refusal: 'noKey' };
  if (key.validEnd <= nowInSeconds()) return { refusal: 'expiredKey' };
  return { privateKey: key.privateKey, validEnd: key.validEnd };
}
