import type {
  SavedDraft,
  SentTemplate,
  TemplateMessage,
  TemplateScope,
  TemplateSDK,
  TemplateType,
} from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isValidRecipientAddress, type Person } from 'corvane-spec';
import {
  type InlineAttachments,
  replaceTemplateCidSrcToUrl,
  type TemplateFiles,
} from '../images/replaceTemplateCidSrcToUrl.ts';

export type RecipientLists = Pick<TemplateMessage, 'to' | 'cc' | 'bcc'>;

/** A template draft as the editor loads and submits it. */
export interface TemplateContent {
  /** The draft's id. */
  id: string;
  type: TemplateType;
  /** The stored template that the draft replaces, if it doesn't become a new one. */
  templateId?: string;
  templateName: string;
  subject: string;
  /** HTML whose images can be loaded. */
  content: string;
  /** The names of `TemplateFields`. The others still have what the template was made from. */
  editedFields?: readonly string[];
  inlineAttachments?: InlineAttachments;
  files?: TemplateFiles;
  recipientList: RecipientLists;
  /** Those of the stored template, if `recipientList` comes from a backup. */
  storedRecipients?: RecipientLists;
  /** `separatedSend` is ours; the rest passes through. */
  extensions?: TemplateMessage['extensions'];
  scope?: TemplateScope;
  /** Of a template that is made from a mail: the ids that the mail's draft has had. */
  mailIds?: readonly string[];
}

/** What the editor changes. */
export type TemplateFields = Pick<
  TemplateContent,
  'templateName' | 'subject' | 'recipientList' | 'extensions' | 'content'
>;

/** What a template's backup on this computer has of it. */
export type KeptTemplate = TemplateFields & {
  /** Absent in older backups. */
  editedFields?: readonly string[];
  /** Absent in older backups. */
  draft?: Pick<TemplateContent, 'id' | 'type' | 'mailIds'>;
  /** What was sent to be published last, if anything. */
  sent?: SentDraft;
};

/** `editedId` is the draft that the editor had, which may have been published before. */
export type SentDraft = SentTemplate & { editedId?: string };

export function toKeptTemplate(template: TemplateContent): KeptTemplate {
  const { id, type, mailIds, templateName, subject, recipientList, extensions, content } = template;
  const draft = { id, type, mailIds };
  const { editedFields = [] } = template;
  return { draft, templateName, subject, recipientList, extensions, content, editedFields };
}

export function editTemplate(
  template: TemplateContent,
  changes: Partial<TemplateFields>,
): TemplateContent {
  const editedFields = new Set([...(template.editedFields ?? []), ...Object.keys(changes)]);
  return { ...template, ...changes, editedFields: [...editedFields] };
}

/** Creates a draft on the service, and resolves to its content. */
export type PrepareTemplateContent = (type: TemplateType) => Promise<EitherResult<TemplateContent>>;

/** The service takes no longer name. */
const maxNameLength = 100;

/** A mail's draft can hold entries that aren't addresses yet. */
const hasAddress = ({ email }: Person) => isValidRecipientAddress(email);

type Service = { templateSDK: TemplateSDK; apiOrigin: string };

export function toDraftId(draft: EitherResult<{ id?: string }>): EitherResult<string> {
  if (draft.isErr()) return draft;
  if (draft.value.id) return ok(draft.value.id);
  return err({
    code: GlobalErrCode.MAIL_TEMPLATE_PREPARE_TEMPLATE_CONTENT_NO_TEMPLATE_DRAFT_ID,
    reason: 'error: get template draft id failed when prepare template content for editing',
  });
}

async function loadDraft(
  service: Service,
  type: TemplateType,
  draft: EitherResult<{ id?: string }>,
): Promise<EitherResult<TemplateContent>> {
  const draftId = toDraftId(draft);
  if (draftId.isErr()) return draftId;
  const id = draftId.value;
  const detail = await service.templateSDK.getTemplateDetail({ id });
  if (detail.isErr()) return detail;
  const { name: templateName, message, scope } = detail.value;
  const { subject, body: mailBody, extensions, ...recipientList } = message;
  const resolved = await replaceTemplateCidSrcToUrl({ ...service, templateId: id, mailBody });
  const { errors, mailBodyWithUrl: content, ...attachments } = resolved;
  if (errors[0]) return err(errors[0]);
  return ok({
    id,
    type,
    templateName,
    subject,
    content,
    recipientList,
    extensions,
    scope,
    ...attachments,
  });
}

/** Puts what was typed into a template before its window ended into the one that has been prepared. */
export async function restoreTemplate(
  service: Service,
  prepared: TemplateContent,
  { draft, ...typed }: KeptTemplate,
): Promise<TemplateContent> {
  // What began as a mail and goes on as a new template has its files in its own draft only.
  const isFromMail = draft?.mailIds !== undefined && !prepared.mailIds;
  const earlier = isFromMail ? await loadDraft(service, draft.type, ok(draft)) : undefined;
  const content = earlier?.isOk() ? { ...earlier.value, mailIds: draft?.mailIds } : prepared;
  // An older backup doesn't tell what was edited.
  const editedFields = typed.editedFields ?? Object.keys(typed);
  const storedRecipients = content.recipientList;
  const restored = { ...content, ...typed, editedFields, storedRecipients };
  if (isFromMail) return restored;
  // The mail, or the stored template on another device, may have been changed since.
  const sourceOf = (name: keyof TemplateFields) => (editedFields.includes(name) ? typed : prepared);
  // They belong together: `separatedSend` decides which lists are shown.
  const { recipientList, extensions } = sourceOf('recipientList');
  return {
    ...restored,
    templateName: sourceOf('templateName').templateName,
    subject: sourceOf('subject').subject,
    content: sourceOf('content').content,
    recipientList,
    extensions,
  };
}

export function createPrepareTemplateContentForEditingByEmptyContent(
  templateSDK: TemplateSDK,
): PrepareTemplateContent {
  return async (type) =>
    toDraftId(await templateSDK.createTemplateDraftByContent({ type, message: {} })).applyOnOk(
      (id) => ({
        id,
        type,
        templateName: '',
        subject: '',
        content: '',
        recipientList: { to: [], cc: [], bcc: [] },
      }),
    );
}

/** With `asCopy`, saving creates another template and leaves this one as it is. */
export function createPrepareTemplateContentForEditingByTemplateId({
  templateId,
  asCopy,
  ...service
}: Service & { templateId: string; asCopy?: boolean }): PrepareTemplateContent {
  return async (type) => {
    const source = { templateId, asNewOfType: asCopy ? type : undefined };
    const draft = await service.templateSDK.createTemplateDraftByTemplateId(source);
    return (await loadDraft(service, type, draft)).applyOnOk((loaded) => ({
      ...loaded,
      templateId: asCopy ? undefined : templateId,
    }));
  };
}

export interface TemplateMailSource {
  apiOrigin: string;
  getMailId: () => Promise<EitherResult<SavedDraft>>;
  /** Each save gives the draft a new id. */
  listMailIds: () => readonly string[];
  isSeparatedSend: boolean;
  onProcessMailContent?: (html: string) => string;
}

export function createPrepareTemplateContentForEditingByMailId({
  getMailId,
  listMailIds,
  isSeparatedSend,
  onProcessMailContent = (html) => html,
  ...service
}: Service & TemplateMailSource): PrepareTemplateContent {
  return async (type) => {
    const saved = await getMailId();
    if (saved.isErr()) return saved;
    const mailId = saved.value.draftMailId;
    const draft = await service.templateSDK.createTemplateDraftByMailId({ type, mailId });
    return (await loadDraft(service, type, draft)).applyOnOk((loaded) => ({
      ...loaded,
      templateName: loaded.subject.slice(0, maxNameLength).trim(),
      recipientList: {
        to: loaded.recipientList.to.filter(hasAddress),
        cc: loaded.recipientList.cc.filter(hasAddress),
        bcc: loaded.recipientList.bcc.filter(hasAddress),
      },
      content: onProcessMailContent(loaded.content),
      extensions: { ...loaded.extensions, separatedSend: isSeparatedSend },
      mailIds: listMailIds(),
    }));
  };
}
