import { CorvaneMailSendStatus, MailRecallStatus } from 'corvane-interface';
import { zipSync } from 'fflate';
import { z } from 'zod';
import type { Delivery, Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { toUserProfile } from '../wire/webMailRecords.ts';
import { findMail } from './findMails.ts';
import { type Handlers, handler, jsonText } from './Handler.ts';

const taskRecord = 'tasks';
const tasks = z.array(z.record(z.string(), z.unknown())).default([]);

/** Work that the service does by itself; here every task has finished when its response arrives. */
export const taskHandlers: Handlers = {
  GetAllTaskList: handler({}, (_, { mailbox }) => ({ taskList: readTasks(mailbox) })),

  CreatePackageAttachmentsTask: handler(
    { mailId: z.string(), attachmentIds: jsonText(z.array(z.string())) },
    (parameters, { mailbox }) => {
      const mail = findMail(mailbox, parameters.mailId);
      const path = mailbox.files.upload(pack(mailbox, mail, parameters.attachmentIds));
      return addTask(mailbox, {
        taskType: 'PackAttachmentsRequest',
        packAttachmentsTaskReq: parameters,
        extend: { path },
      });
    },
  ),

  CreateRecallMailTask: handler({ mailId: z.string() }, (parameters, call) => {
    const mail = findMail(call.mailbox, parameters.mailId);
    const deliveries = mail.deliveries ?? [];
    const kept = deliveries.filter((delivery) => !takeBack(call, mail, delivery));
    const { SUCCESS, PARTIAL, FAIL } = MailRecallStatus;
    const revokeStatus =
      kept.length === 0 ? SUCCESS : kept.length < deliveries.length ? PARTIAL : FAIL;
    const failedItem = kept.map(({ recipient, status }) => ({
      ...toUserProfile(recipient),
      reasonStatus: status,
    }));
    return addTask(call.mailbox, {
      taskType: 'MailRevokeRequest',
      createMailRevokeTaskReq: parameters,
      extend: { revokeStatus, failedItem },
    });
  }),
};

function readTasks({ records }: Mailbox) {
  return tasks.parse(records.read(taskRecord));
}

/** The latest task stands first: clients follow the first one that fits. */
function addTask(mailbox: Mailbox, task: object) {
  const known = readTasks(mailbox);
  const taskList = [{ taskId: `${known.length + 1}`, status: 'FINISHED', ...task }, ...known];
  mailbox.records.write(taskRecord, taskList);
  return { taskList };
}

function pack({ files }: Mailbox, { attachments }: Mail, chosen: string[]): Uint8Array {
  const packed: Record<string, Uint8Array> = {};
  for (const { id, name, fileId } of attachments) {
    if (!chosen.includes(id)) continue;
    packed[name in packed ? `${id} ${name}` : name] = new Uint8Array(files.read(fileId));
  }
  return zipSync(packed);
}

/** Removes a recipient's copy, as long as nobody has read it. */
function takeBack(service: ServiceContext, mail: Mail, { recipient, status }: Delivery): boolean {
  if (status !== CorvaneMailSendStatus.DeliveriedInside) return false;
  const mails = service.mailboxOf(recipient.email)?.mails;
  const copy = mails
    ?.ofSession(mail.sessionId)
    .find(({ messageId, isRead }) => messageId === mail.messageId && !isRead);
  if (copy) mails?.remove([copy]);
  return copy !== undefined;
}
