/*
 * Tells a client which watermark permissions its account has, draws the account's address as a
 * nearly invisible image, and marks the texts of a mail. The texts travel encrypted both ways: the
 * key comes from the mail id, unseal opens them, each gets the mark, and the result is encrypted
 * again with the same key.
 */
import { createCipheriv, createDecipheriv, createHash } from 'node:crypto';
import { encode } from 'html-entities';
import { z } from 'zod';
import { readAccountPolicy } from '../mailbox/accountPolicy.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Call, type Handlers, handler } from './Handler.ts';

const permission = z.enum([
  'quorvelAllowInvisibleWatermark',
  'quorvelAllowSendMailWithContentWatermark',
]);

/** A zero-width space marks a watermarked text. */
const mark = '\u200b';

/**
 * Features are texts, so only the exact value 'true' switches one on; a missing policy entry
 * counts as off.
 */
const isAllowed = ({ mailbox }: Call, name: z.infer<typeof permission>) =>
  readAccountPolicy(mailbox).features?.[name] === 'true';

function unseal(data: string, key: Buffer): Record<string, string> {
  // A wrong key, broken padding, text that is not JSON and values that are not strings all end in
  // the same refusal.
  try {
    const decipher = createDecipheriv('aes-128-cbc', key, key);
    const json = Buffer.concat([decipher.update(data, 'base64'), decipher.final()]).toString();
    return z.record(z.string(), z.string()).parse(JSON.parse(json));
  } catch {
    throw new ServiceRefusal('glyph.unreadable', 'The texts could not be read.');
  }
}

/** The watermarks, which features of the same names as the permissions switch on. */
export const watermarkHandlers: Handlers = {
  GetMe: handler({ $select: permission }, ({ $select }, call) => ({
    [$select]: isAllowed(call, $select),
  })),

  GetWatermarkImage: handler({}, (_, call) => {
    if (!isAllowed(call, 'quorvelAllowInvisibleWatermark')) {
      throw new ServiceRefusal('glyph.notAllowed', 'This account has no watermark.');
    }
    // Encoding the address keeps characters such as & and < from breaking the SVG.
    const label = `<text x="20" y="80" opacity="0.01">${encode(call.mailbox.account.email)}</text>`;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="160">${label}</svg>`;
    return { data: `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}` };
  }),

  WatermarkMailContent: handler(
    { mailId: z.string(), data: z.base64() },
    ({ mailId, data }, { mailbox }) => {
      if (!mailbox.mails.find(mailId)) {
        throw new ServiceRefusal('mail.notFound', 'There is no such mail.');
      }
      // An MD5 digest has 16 bytes, exactly what AES-128 needs. The client must derive its key
      // from the same mail id, or unseal refuses the data.
      const key = createHash('md5').update(mailId).digest();
      // The keys stay as they came, so the client can match each text to its place: {"0": "Hi"}
      // returns as "Hi" plus the mark, still under "0".
      const marked = Object.entries(unseal(data, key)).map(([index, text]) => [index, text + mark]);
      const cipher = createCipheriv('aes-128-cbc', key, key);
      const json = JSON.stringify(Object.fromEntries(marked));
      return { data: Buffer.concat([cipher.update(json), cipher.final()]).toString('base64') };
    },
  ),
};
