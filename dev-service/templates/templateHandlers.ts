/*
 * Answers the template requests: it creates, edits, publishes, shares, finds and deletes
 * templates, and turns them into mails. Content changes by way of a draft. A draft with a sourceId
 * is published over the template it came from, and one without becomes a new template. Handlers
 * that open a template by its id get it from a require function of the access rules, which throws
 * if the caller lacks the right. Recently used templates are kept apart, as a list of ids in a
 * mailbox record.
 */
import { randomUUID } from 'node:crypto';
import { domainOf } from 'corvane-spec';
import { convertPlainTextToHtml } from 'corvane-utils';
import { z } from 'zod';
import { type Call, type Handlers, handler } from '../handlers/Handler.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { userIdOf } from '../people/peopleRecords.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { Template } from './TemplateStore.ts';
import {
  isOwner,
  maySee,
  requireCreatable,
  requireDraft,
  requireOwn,
  requireVisible,
} from './templateAccess.ts';
import { createFileLocation, createUploadUrl, uploadedFile } from './templateFiles.ts';

export const recentTemplatesRecord = 'recentTemplates';
const maxRecent = 5;

const byId = { id: z.string() };
const type = z.enum(['personal', 'domainShared']);
const name = z.string().max(100);
const recipients = z
  .array(z.object({ email: z.email(), name: z.string().default('') }))
  .default([]);
const message = z.object({
  subject: z.string(),
  body: z.object({ bodyHtml: z.string().default('') }),
  toRecipients: recipients,
  ccRecipients: recipients,
  bccRecipients: recipients,
  extensions: z.record(z.string(), z.unknown()).default({}),
});
const ids = z.array(z.string()).default([]);
const scope = z.object({ uids: ids, depids: ids });

/**
 * An undefined record parses to an empty list, thanks to the default of ids.
 */
const readRecent = ({ records }: Mailbox) => ids.parse(records.read(recentTemplatesRecord));

/**
 * Takes over a mail's content. Template bodies are HTML, so a plain-text body is converted first.
 * Extensions start empty.
 */
function copyMail({ mails }: Mailbox, mailId: string): Pick<Template, 'message' | 'attachments'> {
  const mail = mails.findLatest(mailId);
  if (!mail) throw new ServiceRefusal('mail.notFound', 'This mail no longer exists.');
  const body = mails.bodyOf(mail);
  return {
    attachments: mail.attachments,
    message: {
      subject: mail.subject,
      body: { bodyHtml: mail.isHtml ? body : convertPlainTextToHtml(body) },
      toRecipients: mail.to,
      ccRecipients: mail.cc,
      bccRecipients: mail.bcc,
      extensions: {},
    },
  };
}

function toListItem(call: Call, template: Template) {
  return { id: template.id, name: template.name, isOwner: isOwner(call, template) };
}

export const templateHandlers: Handlers = {
  CreateMailTemplate: handler(
    {
      type,
      name,
      isDraft: z.literal(true),
      mailId: z.string().optional(),
      message: z.unknown().optional(),
    },
    ({ mailId, message: given, ...fields }, call) => {
      const { mailbox } = call;
      // Checked before anything is stored, so a refused request leaves no draft behind.
      requireCreatable(call, fields.type);
      // A mailId wins over a given message. The schema leaves message unknown because it is needed
      // only without a mailId; here it is parsed in full, and a missing one throws.
      const content = mailId
        ? copyMail(mailbox, mailId)
        : { message: message.parse(given), attachments: [] };
      const ownerEmail = mailbox.account.email;
      const { id } = mailbox.templates.add({
        ...fields,
        ...content,
        ownerEmail,
        scope: scope.parse({}),
      });
      return { id };
    },
  ),

  CopyMailTemplateToDraft: handler({ ...byId, type: type.optional() }, ({ id, type }, call) => {
    const { templates, account } = call.mailbox;
    // Without a type, the owner prepares a change: the draft keeps owner and scope, and sourceId
    // remembers which template to replace.
    if (!type)
      return { id: templates.add({ ...requireOwn(call, id), isDraft: true, sourceId: id }).id };
    requireCreatable(call, type);
    // With a type, whoever can see the template gets a copy to own, with an empty scope. No
    // sourceId is set here, so the copy of a published template is later published as a new one.
    const copy = { ...requireVisible(call, id), type, isDraft: true, scope: scope.parse({}) };
    return { id: templates.add({ ...copy, ownerEmail: account.email }).id };
  }),

  UpdateMailTemplate: handler(
    { ...byId, template: z.object({ name, message, scope }) },
    ({ id, template }, call) => {
      // Name, message and scope are replaced as a whole. The schema strips other fields, so a
      // request cannot overwrite the id, the owner or the attachments.
      call.mailbox.templates.save({ ...requireDraft(call, id), ...template });
      return {};
    },
  ),

  /** Drops the images that the body no longer shows. */
  PublishMailTemplate: handler(byId, ({ id }, call) => {
    const { templates } = call.mailbox;
    // Taking sourceId out of the rest keeps it off the published template.
    const { sourceId, ...draft } = requireDraft(call, id);
    // A draft may be saved with a blank name, so the name is checked only here.
    if (!draft.name.trim()) throw new ServiceRefusal('template.noName', 'A template needs a name.');
    // A file without a contentId is not tied to the body and stays. One with the contentId logo
    // stays only if the body contains cid:logo.
    const attachments = draft.attachments.filter(
      ({ contentId }) => !contentId || draft.message.body.bodyHtml.includes(`cid:${contentId}`),
    );
    templates.remove(id);
    // Reusing the source's id lets ids that are held elsewhere, such as in a list of recent
    // templates, still lead to the template after a change.
    const published = { ...draft, attachments, isDraft: false, id: sourceId ?? randomUUID() };
    return { id: templates.save(published).id };
  }),

  UpdateMailTemplateScope: handler({ ...byId, scope }, ({ id, scope }, call) => {
    // The scope is saved on the template itself, so sharing a published template needs no draft.
    call.mailbox.templates.save({ ...requireOwn(call, id), scope });
    return {};
  }),

  DeleteMailTemplate: handler(byId, ({ id }, call) => {
    call.mailbox.templates.remove(requireOwn(call, id).id);
    return {};
  }),

  GetMailTemplateDetail: handler(byId, ({ id }, call) => {
    const template = requireVisible(call, id);
    const owner = call.directory.find(template.ownerEmail);
    // If the directory does not find the owner, ownerUid stays empty and the rest of the detail is
    // still sent.
    const ownerUid = owner && userIdOf(owner, call);
    return {
      ...toListItem(call, template),
      message: template.message,
      scope: template.scope,
      ownerUid,
    };
  }),

  SearchMailTemplates: handler(
    {
      type,
      keyword: z.string().toLowerCase(),
      offset: z.number().int().min(0),
      limit: z.number().int().min(1).max(100),
    },
    ({ type, keyword, offset, limit }, call) => {
      // The schema has already lowercased the keyword, so both sides compare in lower case. The
      // line break stops a one-line keyword from matching across the end of the name and the start
      // of the subject.
      const found = call.mailbox.templates
        .published()
        .filter((each) => each.type === type && maySee(call, each))
        .filter(({ name, message }) =>
          `${name}\n${message.subject}`.toLowerCase().includes(keyword),
        );
      // The total counts the matches before the page is cut: with 30 matches, offset 20 and limit
      // 20, the page holds 10 and the total is 30.
      const templates = found.slice(offset, offset + limit).map((each) => toListItem(call, each));
      return { templates, total: found.length };
    },
  ),

  CopyMailTemplateToMail: handler(byId, ({ id }, call) => {
    const { mails, account } = call.mailbox;
    const { message, attachments } = requireVisible(call, id);
    // Extensions hold unknown values, so separatedSend counts only if it is exactly true.
    const { mailId } = mails.add({
      to: message.toRecipients,
      cc: message.ccRecipients,
      bcc: message.bccRecipients,
      from: { name: account.displayName, email: account.email },
      subject: message.subject,
      body: message.body.bodyHtml,
      separatedSend: message.extensions.separatedSend === true,
      attachments,
      isHtml: true,
      isRead: true,
      folderId: SystemFolder.Hidden,
      date: Date.now(),
      messageId: `<${randomUUID()}@${domainOf(account.email)}>`,
    });
    return { mailId };
  }),

  ListMailTemplateAttachments: handler(byId, ({ id }, call) => ({
    attachments: requireVisible(call, id).attachments.map(({ fileId: _, ...file }) => file),
  })),

  GetMailTemplateAttachmentDownloadUrl: handler(
    { ...byId, attachmentId: z.string() },
    ({ id, attachmentId }, call) => {
      // The search stays within a template that the caller may see, so an attachment id alone
      // yields no address.
      const file = requireVisible(call, id).attachments.find((each) => each.id === attachmentId);
      if (!file) throw new ServiceRefusal('attachment.notFound', 'This file no longer exists.');
      return { location: createFileLocation(call, file) };
    },
  ),

  CreateUploadAttachmentSession: handler(
    { ...byId, attachment: uploadedFile },
    ({ id, attachment }, call) => ({
      uploadUrl: createUploadUrl(call, requireDraft(call, id).id, attachment),
    }),
  ),

  GetRecentUsedTemplateList: handler({}, (_, call) => ({
    templates: readRecent(call.mailbox)
      .flatMap((id) => call.mailbox.templates.find(id) ?? [])
      .filter((template) => maySee(call, template))
      .map((template) => toListItem(call, template)),
  })),

  AddRecentUsedTemplate: handler(byId, ({ id }, call) => {
    // A Set keeps the first place of a value, so the template just used moves to the front without
    // a duplicate: using c when a, b, c are stored gives c, a, b. Beyond five, the last ones drop
    // off.
    const recent = new Set([requireVisible(call, id).id, ...readRecent(call.mailbox)]);
    call.mailbox.records.write(recentTemplatesRecord, [...recent].slice(0, maxRecent));
    return {};
  }),

  RemoveRecentUsedTemplate: handler(byId, ({ id }, { mailbox }) => {
    // The template itself is not looked up, so an id can leave the list even after its template is
    // gone.
    const remaining = readRecent(mailbox).filter((each) => each !== id);
    mailbox.records.write(recentTemplatesRecord, remaining);
    return {};
  }),
};
