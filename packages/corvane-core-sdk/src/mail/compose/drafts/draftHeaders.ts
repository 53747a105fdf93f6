import type { ClientExtraInfo } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import { zTypeGuard } from 'corvane-utils';
import * as z from 'zod/mini';
import type { SmimeSendMailConfig } from '../sendMailData.ts';

export interface MissingFile {
  filename: string;
  size: number;
}

const smimeHeader = 'x-tervix-smime-choice';
const sentCopyHeader = 'x-tervix-sent-copy';
const missingFilesHeader = 'x-tervix-missing-files';
/** Also tells the main process to encrypt the mail before it leaves. */
const encryptionHeader = 'x-tervix-p2p-encryption';

const isSmimeChoice = zTypeGuard(
  z.object({ signatureEnabled: z.boolean(), encryptEnabled: z.boolean() }),
);
const isMissingFileList = zTypeGuard<MissingFile[]>(
  z.array(z.object({ filename: z.string(), size: z.number() })),
);

/** Private headers for what the service has no field for, so that a reopened draft has it again. */
export function writeSmimeChoice(choice: SmimeSendMailConfig | undefined) {
  return choice && { [smimeHeader]: JSON.stringify(choice) };
}

export function writeSentCopyChoice(isKept: boolean) {
  return { [sentCopyHeader]: isKept ? '1' : '0' };
}

export function writeMissingFiles(files: readonly MissingFile[]) {
  return files.length > 0 ? { [missingFilesHeader]: toAsciiJson(files) } : undefined;
}

export function writeEncryption(isEncrypted = false) {
  return isEncrypted ? { [encryptionHeader]: '1' } : undefined;
}

export function readEncryption(headers: ClientExtraInfo = {}): boolean {
  return headers[encryptionHeader] === '1';
}

export function readSmimeChoice(headers: ClientExtraInfo = {}): SmimeSendMailConfig | undefined {
  const choice = parseHeader(headers[smimeHeader]);
  return isSmimeChoice(choice) ? choice : undefined;
}

export function readSentCopyChoice(headers: ClientExtraInfo = {}): boolean | undefined {
  const choice = headers[sentCopyHeader];
  return choice === '1' || choice === '0' ? choice === '1' : undefined;
}

export function readMissingFiles(headers: ClientExtraInfo = {}): MissingFile[] {
  const files = parseHeader(headers[missingFilesHeader]);
  return isMissingFileList(files) ? files : [];
}

function parseHeader(value: unknown): unknown {
  const parsed = typeof value === 'string' ? jsonParse(value) : undefined;
  return parsed?.isOk() ? parsed.value : undefined;
}

function toAsciiJson(value: unknown): string {
  return JSON.stringify(value).replace(
    /[^ -~]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}
