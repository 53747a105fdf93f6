/*
 * Keeps a mailbox's password, second factors and devices, and guards changes to them with identity
 * checks. A check begins as a stored challenge, such as the code from textCode, and a redeem
 * function compares the answer and uses the challenge up. Redeeming alone unlocks nothing:
 * passCheck has to follow, which opens a time window for each operation that requireCheck and
 * requirePassedCheck then look at. Failed checks throw a ServiceRefusal.
 */
import { createHash, randomInt } from 'node:crypto';
import { ClientPasswordOnOffSettings, SecurityOperationTypes } from 'corvane-interface';
import type {
  ClientPasswordEntry,
  Device,
  McpToken,
  OtpMethod,
  SensitiveAction,
  WechatAccount,
} from 'corvane-request-routes';
import { isValidPassword } from 'corvane-spec';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { logActivities } from './activityLog.ts';
import { defineRecord } from './defineRecord.ts';

/** The login password of every sample account, until it is changed. */
export const samplePassword = 'Harbour-light-7';

interface Security {
  /**
   * Absent until the password is first changed; requirePassword then expects the sample password.
   */
  passwordHash?: string;
  passwordUpdateTime?: string;
  mobile?: string;
  questions?: { question1: string; question2: string; answersHash: string };
  mfaEnabled: boolean;
  allowDisableMfa: boolean;
  clientPasswordStatus: ClientPasswordOnOffSettings;
}

export const security = defineRecord<Security>('security', {
  mfaEnabled: false,
  allowDisableMfa: true,
  clientPasswordStatus: ClientPasswordOnOffSettings.Enabled,
});

export const clientPasswords = defineRecord<ClientPasswordEntry[]>('clientPasswords', []);
export const otpMethods = defineRecord<OtpMethod[]>('otpMethods', []);
export const wechatAccounts = defineRecord<WechatAccount[]>('wechatAccounts', []);
export const mcpTokens = defineRecord<McpToken[]>('mcpTokens', []);
export const devices = defineRecord<Omit<Device, 'isCurrent'>[]>('devices', []);

interface TextedCode {
  mobile: string;
  code: string;
  operation: SecurityOperationTypes;
  expiresAt: number;
  /**
   * Counts the tries that remain, the coming one included.
   */
  triesLeft: number;
}

/** The checks that are under way. A new one replaces the previous one of its kind. */
export const challenges = defineRecord<{
  texted?: TextedCode;
  image?: { key: string; code?: string };
  multiFactor?: {
    authKey: string;
    action: SensitiveAction;
    token?: string;
    newPasswordHash?: string;
  };
  generatedPasswordHash?: string;
}>('challenges', {});

/** Until when each operation may be carried out without a new check. */
const passedChecks = defineRecord<Partial<Record<SecurityOperationTypes, number>>>(
  'passedChecks',
  {},
);

/**
 * Ten minutes, both for a texted code to be entered and for a passed check to stay valid.
 */
const checkLifetimeMs = 10 * 60_000;

/**
 * The account's address is part of the input, so equal passwords of two accounts differ in hash,
 * and a hash no longer matches once the address changes. The JSON array keeps the secrets apart:
 * 'ab', 'c' and 'a', 'bc' give different hashes.
 */
export const hashSecret = ({ account }: Mailbox, ...secrets: string[]) =>
  createHash('sha256')
    .update(JSON.stringify([account.email, ...secrets]))
    .digest('hex');

/**
 * Trimming and lower case let ' Rome' match 'rome'. Answers must come in the same order as when
 * they were stored.
 */
export const hashAnswers = (mailbox: Mailbox, ...answers: string[]) =>
  hashSecret(mailbox, ...answers.map((answer) => answer.trim().toLowerCase()));

/**
 * The upper bound of randomInt is exclusive, so each index falls inside the alphabet. The result
 * is a string, which keeps leading zeros of numeric codes.
 */
export const randomCode = (alphabet: string, length: number) =>
  Array.from({ length }, () => alphabet[randomInt(alphabet.length)]).join('');

export function requirePassword(mailbox: Mailbox, password: string): void {
  const expected = security.read(mailbox).passwordHash ?? hashSecret(mailbox, samplePassword);
  if (hashSecret(mailbox, password) !== expected) {
    throw new ServiceRefusal('password.wrong', 'The password is not correct.');
  }
}

/**
 * Validates and hashes but stores nothing, so the hash can wait in a challenge until
 * setPasswordHash is called.
 */
export function hashNewPassword(mailbox: Mailbox, password: string): string {
  if (isValidPassword({ password, loginEmail: mailbox.account.email }))
    return hashSecret(mailbox, password);
  throw new ServiceRefusal(
    'password.weak',
    'Use 8 to 64 characters, with three of: capitals, small letters, digits, symbols.',
  );
}

/**
 * Takes a hash as it is; the rules for new passwords are applied in hashNewPassword alone.
 */
export function setPasswordHash(mailbox: Mailbox, passwordHash: string): void {
  security.patch(mailbox, { passwordHash, passwordUpdateTime: new Date().toISOString() });
}

export function textCode(
  mailbox: Mailbox,
  mobile: string,
  operation: SecurityOperationTypes,
): void {
  const code = randomCode('0123456789', 6);
  challenges.patch(mailbox, {
    texted: { mobile, operation, code, expiresAt: Date.now() + checkLifetimeMs, triesLeft: 5 },
  });
}

/** A code works once, for the operation and the number that it was sent for. */
export function redeemTextedCode(
  mailbox: Mailbox,
  given: Pick<TextedCode, 'code' | 'operation'> & { mobile?: string },
): void {
  const { texted } = challenges.read(mailbox);
  const isRight =
    texted?.code === given.code &&
    texted.operation === given.operation &&
    texted.mobile === given.mobile &&
    texted.expiresAt > Date.now();
  // A wrong try lowers the count from 5 to 4 and so on; the fifth wrong one, at 1, removes the
  // code. An expired code counts as a wrong try too.
  const isSpent = isRight || !texted || texted.triesLeft <= 1;
  // Stored before the refusal is thrown, or failed tries would not count.
  challenges.patch(mailbox, {
    texted: isSpent ? undefined : { ...texted, triesLeft: texted.triesLeft - 1 },
  });
  if (!isRight) throw new ServiceRefusal('code.wrong', 'The code is not correct or has expired.');
}

/** Each picture allows one try. */
export function redeemImageCode(
  mailbox: Mailbox,
  { checkCode, checkCodeKey }: { checkCode: string; checkCodeKey: string },
): void {
  const { image } = challenges.read(mailbox);
  // The code is dropped before the comparison, so a second try with the same key fails even with
  // the right characters. The key stays.
  challenges.patch(mailbox, { image: image && { key: image.key } });
  if (image?.key !== checkCodeKey || image.code !== checkCode.toUpperCase()) {
    throw new ServiceRefusal('imageCode.wrong', 'The characters do not match the picture.');
  }
}

export function passCheck(
  mailbox: Mailbox,
  operations: SecurityOperationTypes[] = Object.values(SecurityOperationTypes),
): void {
  // Overwrites the end of the window for the named operations; the others keep theirs.
  passedChecks.patch(
    mailbox,
    Object.fromEntries(operations.map((name) => [name, Date.now() + checkLifetimeMs])),
  );
}

/** An account without a security mobile is checked only before the most sensitive changes. */
export const isCheckRequired = (mailbox: Mailbox, operation: SecurityOperationTypes) =>
  operation === SecurityOperationTypes.ModifySensitiveOption ||
  security.read(mailbox).mobile !== undefined;

export function requireCheck(mailbox: Mailbox, operation: SecurityOperationTypes): void {
  if (isCheckRequired(mailbox, operation)) requirePassedCheck(mailbox, operation);
}

/**
 * Demands a passed check even where isCheckRequired would not. An operation that never passed one
 * counts as 0, which is long over.
 */
export function requirePassedCheck(mailbox: Mailbox, operation: SecurityOperationTypes): void {
  if ((passedChecks.read(mailbox)[operation] ?? 0) < Date.now()) {
    throw new ServiceRefusal('security.checkRequired', 'Please verify your identity first.');
  }
}

/** Each client that signs in counts as one device. */
export function recordLogin(mailbox: Mailbox | undefined, clientId: string): void {
  if (!mailbox) return;
  logActivities(mailbox, [{ activity: 'USER_LOGIN', summary: 'Desktop app' }]);
  // The order of the spreads matters: defaults come first, a known entry overrides them, and the
  // login time is renewed last. The device moves to the front of the list.
  devices.update(mailbox, (all) => [
    {
      deviceId: clientId,
      deviceName: 'Desktop app',
      ip: '127.0.0.1',
      trust: true,
      ...all.find(({ deviceId }) => deviceId === clientId),
      lastLoginTime: new Date().toISOString(),
    },
    ...all.filter(({ deviceId }) => deviceId !== clientId),
  ]);
}
