import { htmlTextResolver } from 'corvane-utils/dom';
import { md5 } from 'js-md5';
import * as z from 'zod/mini';
import type { ExtensionHost, MailBodyToTransform } from '../extensionTypes.ts';
import { requestField } from './watermarkRequests.ts';

const textsByIndex = z.record(z.string(), z.string());

/** Replaces a body's texts with the service's watermarked ones. Throws for a malformed response. */
export async function watermarkTexts({ mailId, body }: MailBodyToTransform, host: ExtensionHost) {
  const { resolvedTexts, applyTexts } = htmlTextResolver(body);
  const key = md5.arrayBuffer(mailId);
  const texts = Object.fromEntries([...resolvedTexts.entries()].filter(([, text]) => text.trim()));
  const data = await aesEncrypt(JSON.stringify(texts), key);
  const sealed = await requestField(host, 'data', '/v2/features/glyph', { mailId, data });
  if (typeof sealed !== 'string') return body;
  const marked = textsByIndex.parse(JSON.parse(await aesDecrypt(sealed, key)));
  return applyTexts(resolvedTexts.map((text, index) => marked[index] ?? text));
}

// The service's format uses the key as the initialisation vector, too.
async function runCipher(use: 'encrypt' | 'decrypt', data: BufferSource, key: ArrayBuffer) {
  const cryptoKey = await crypto.subtle.importKey('raw', key, 'AES-CBC', false, [use]);
  return new Uint8Array(await crypto.subtle[use]({ name: 'AES-CBC', iv: key }, cryptoKey, data));
}

async function aesEncrypt(text: string, key: ArrayBuffer): Promise<string> {
  const bytes = await runCipher('encrypt', new TextEncoder().encode(text), key);
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}

async function aesDecrypt(base64: string, key: ArrayBuffer): Promise<string> {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new TextDecoder().decode(await runCipher('decrypt', bytes, key));
}
