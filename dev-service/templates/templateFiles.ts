/*
 * Moves the bytes of template attachments over plain HTTP, at addresses that are made here too. A
 * download address holds account, file and name in a signed query, which the GET route checks
 * before it reads the file. An upload takes two steps: createUploadUrl stores a session record
 * under a random id, and the PUT route finds that record, stores the bytes and adds the file to
 * the draft.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Call } from '../handlers/Handler.ts';
import { json, text } from '../http/ServiceResponse.ts';
import { fileHeaders } from '../interfaces/files.ts';
import type { ServiceInterface } from '../interfaces/ServiceInterface.ts';
import type { MailAttachment } from '../mailbox/Mail.ts';
import { isSignedPreviewLink, signQuery } from '../preview/previewLinks.ts';
import { signedInMailbox } from '../ServiceContext.ts';

const filePath = '/v2/templateFiles';
const sessionRecord = (id: string) => `templateUpload:${id}`;

/**
 * The size is in bytes, from 1 to 20 * 1024 ** 2 = 20,971,520, and the upload has to match it
 * exactly.
 */
export const uploadedFile = z.object({
  name: z.string().min(1),
  size: z
    .number()
    .int()
    .min(1)
    .max(20 * 1024 ** 2),
  contentId: z.string().optional(),
});

const uploadSession = z.object({ draftId: z.string(), file: uploadedFile });

/** Clients put "/rpc" in front of it. Images send no token, so it carries a signature. */
export function createFileLocation({ mailbox }: Call, { fileId, name }: MailAttachment): string {
  const query = new URLSearchParams({ e: mailbox.account.email, file: `${fileId}`, n: name });
  return `${filePath}?${signQuery(query)}`;
}

export function createUploadUrl(call: Call, draftId: string, file: z.output<typeof uploadedFile>) {
  const sessionId = randomUUID();
  call.mailbox.records.write(sessionRecord(sessionId), { draftId, file });
  return `${call.origin}/rpc${filePath}/${sessionId}`;
}

/** The bytes of templates' attachments. */
export const templateFiles: ServiceInterface = (context) => [
  {
    method: 'GET',
    path: `/rpc${filePath}`,
    handle({ url: { searchParams: query } }) {
      const mailbox = context.mailboxOf(query.get('e') ?? '');
      // The query picks the mailbox, but no file is read before the signature has been checked.
      if (!mailbox || !query.has('file') || !isSignedPreviewLink(query)) {
        return text('This link is not valid.', 403);
      }
      const body = mailbox.files.read(Number(query.get('file')));
      return { headers: fileHeaders(query.get('n') ?? '', body.length, false), body };
    },
  },
  {
    method: 'PUT',
    path: `/rpc${filePath}/{sessionId}`,
    handle(request) {
      const mailbox = signedInMailbox(context, request);
      if (!mailbox) return json({ message: 'Please sign in again.' }, 401);
      // The session is looked up in the signed-in account's mailbox, so one made in another
      // mailbox is not found.
      const record = mailbox.records.read(sessionRecord(request.params.sessionId ?? ''));
      // A record that does not fit the schema gives undefined here and ends in the 404 below, not
      // in an exception.
      const session = uploadSession.safeParse(record).data;
      const draft = session && mailbox.templates.find(session.draftId);
      if (!session || !draft) return json({ message: 'There is no such upload.' }, 404);
      if (request.body.length !== session.file.size) {
        return json({ message: 'The file does not have the announced size.' }, 400);
      }
      const fileId = mailbox.files.add(request.body);
      // File 7 gets the attachment id f7.
      const attachments = [...draft.attachments, { ...session.file, id: `f${fileId}`, fileId }];
      mailbox.templates.save({ ...draft, attachments });
      return json({});
    },
  },
];
