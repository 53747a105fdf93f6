/*
 * Packs attachments into an archive, recalls sent mail and looks for viruses in attachments, all
 * within the request itself. Packing and recalling do their work first and then hand the outcome
 * to addTask, which stores it in one list in the mailbox's records. Scanning replies with its
 * results directly and stores no task. Work that is refused throws before addTask, so it never
 * shows up in the list.
 */
import {
  AsyncTaskStatus,
  CorvaneMailSendStatus,
  MailRecallStatus,
  ScanMailAttachmentResult,
} from 'corvane-interface';
import type { ServerTask } from 'corvane-request-routes';
import { personToProfile } from 'corvane-spec';
import { zipSync } from 'fflate';
import { z } from 'zod';
import type { Delivery, Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { findMail, findRecipientCopy } from './findMails.ts';
import { type Handlers, handler, jsonText } from './Handler.ts';

const taskRecord = 'serverTasks';
/**
 * A mailbox without this record yet reads as an empty list. The entries themselves are not
 * checked, as z.custom without a function accepts everything.
 */
const storedTasks = z.array(z.custom<ServerTask>()).default([]);
/**
 * Counts the earlier tasks that survive when one is added, so the stored list holds up to 51 with
 * the new one.
 */
const keptTasks = 50;

/** Part of the standard test file that virus scanners report. */
const testVirus = 'EICAR-STANDARD-ANTIVIRUS-TEST-FILE';

/** Background work. A new task is reported as running; the next list shows its outcome. */
export const taskHandlers: Handlers = {
  GetAllTaskList: handler({}, (_, { mailbox }) => ({ taskList: readTasks(mailbox) })),

  CreatePackageAttachmentsTask: handler(
    { mailId: z.string(), attachmentIds: jsonText(z.array(z.string()).min(1)) },
    (parameters, { mailbox }) => {
      const mail = findMail(mailbox, parameters.mailId);
      // Packing throws on a missing attachment before upload runs, so no partial archive is
      // stored. The path travels in extend, which the client first sees when it asks for the task
      // list.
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
    const { deliveries } = mail;
    // Mail without a list of deliveries was not sent from here, so there is nothing to take back.
    if (!deliveries) throw new ServiceRefusal('mail.notSent', 'Only sent mail can be recalled.');
    // This filter also does the work: takeBack removes each copy it can, and what stays in kept
    // are the deliveries that could not be recalled. With three deliveries, none kept means
    // SUCCESS, one kept means PARTIAL as 1 < 3, and three kept means FAIL.
    const kept = deliveries.filter((delivery) => !takeBack(call, mail, delivery));
    const { SUCCESS, PARTIAL, FAIL } = MailRecallStatus;
    // A delivery that is kept although its status is DeliveriedInside is reported as HasRead,
    // since its old status would not tell the sender why the recall failed. Other statuses pass
    // through unchanged.
    return addTask(call.mailbox, {
      taskType: 'MailRevokeRequest',
      createMailRevokeTaskReq: parameters,
      extend: {
        recallStatus:
          kept.length === 0 ? SUCCESS : kept.length < deliveries.length ? PARTIAL : FAIL,
        failedRcpList: kept.map(({ recipient }) => personToProfile(recipient)),
        failedEmailList: kept.map(({ recipient, status }) => [
          recipient.email,
          status === CorvaneMailSendStatus.DeliveriedInside
            ? CorvaneMailSendStatus.HasRead
            : status,
        ]),
      },
    });
  }),

  MailScanAttachments: handler(
    {
      mailJsonData: jsonText(
        z.object({
          mailId: z.string(),
          attachList: z.array(z.object({ attachmentId: z.string() })),
        }),
      ),
    },
    ({ mailJsonData: { mailId, attachList } }, { mailbox }) => {
      const { attachments } = findMail(mailbox, mailId);
      function scan(attachmentId: string) {
        const file = attachments.find(({ id }) => id === attachmentId);
        // An id that the mail does not hold gets a result of its own instead of a refusal, so the
        // other attachments in the request are still scanned.
        if (!file) return ScanMailAttachmentResult.NoResult;
        return mailbox.files.read(file.fileId).includes(testVirus)
          ? ScanMailAttachmentResult.HasVirus
          : 'clean';
      }
      return {
        resultMap: Object.fromEntries(
          attachList.map(({ attachmentId }) => [attachmentId, scan(attachmentId)]),
        ),
      };
    },
  ),
};

function readTasks({ records }: Mailbox): ServerTask[] {
  return storedTasks.parse(records.read(taskRecord));
}

/** The newest task comes first. */
function addTask(mailbox: Mailbox, work: Omit<ServerTask, 'id' | 'status' | 'createTime'>) {
  const known = readTasks(mailbox).slice(0, keptTasks);
  // Keeps creation times strictly rising, even for tasks made within one millisecond or after the
  // clock went back: if the newest task has 1000 and the clock also says 1000, the new one gets
  // 1001.
  const createTime = Math.max(Date.now(), (known[0]?.createTime ?? 0) + 1);
  const task: ServerTask = {
    ...work,
    id: crypto.randomUUID(),
    createTime,
    status: AsyncTaskStatus.Successful,
  };
  // The record already holds the final status and extend; only the copy in the reply below hides
  // them.
  mailbox.records.write(taskRecord, [task, ...known]);
  return {
    taskList: [{ ...task, status: AsyncTaskStatus.InProgress, extend: undefined }, ...known],
  };
}

/**
 * Builds the archive from a map of file names to bytes, so names must be unique. If attachments 1
 * and 2 are both called a.pdf, the second is stored as "2 a.pdf" instead of replacing the first.
 * One unknown id refuses the whole archive.
 */
function pack({ files }: Mailbox, { attachments }: Mail, attachmentIds: string[]): Uint8Array {
  const packed: Record<string, Uint8Array> = {};
  for (const id of attachmentIds) {
    const file = attachments.find((attachment) => attachment.id === id);
    if (!file) throw new ServiceRefusal('attachment.notFound', 'An attachment no longer exists.');
    packed[file.name in packed ? `${id} ${file.name}` : file.name] = new Uint8Array(
      files.read(file.fileId),
    );
  }
  return zipSync(packed);
}

/** Removes a recipient's copy, as long as nobody has read it. */
function takeBack(service: ServiceContext, mail: Mail, { recipient, status }: Delivery): boolean {
  if (status !== CorvaneMailSendStatus.DeliveriedInside) return false;
  const copy = findRecipientCopy(service, mail, recipient);
  // A copy that is missing or already read leaves the delivery with the caller as not recalled.
  if (!copy || copy.isRead) return false;
  service.mailboxOf(recipient.email)?.mails.remove([copy]);
  return true;
}
