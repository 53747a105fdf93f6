/*
 * Checks on short texts that `parseEml` accepts a sender who has only a name and refuses text
 * without a sender.
 */
import { expect, it } from 'vitest';
import type { Mailbox } from './openMailbox.ts';
import { parseEml } from './parseEml.ts';

/**
 * `parseEml` uses nothing of the mailbox but `files.add`, so no database is needed.
 */
const parse = (text: string) =>
  parseEml({ files: { add: () => 1 } } as unknown as Mailbox, new TextEncoder().encode(text));

it('takes mail from someone without an address, but no other file', async () => {
  const report = await parse('From: MAILER-DAEMON\r\nSubject: Undelivered\r\n\r\nSorry.');
  expect(report).toMatchObject({
    from: { name: 'MAILER-DAEMON', email: '' },
    subject: 'Undelivered',
  });
  await expect(parse('Minutes of the meeting')).rejects.toThrow('not a mail');
});
