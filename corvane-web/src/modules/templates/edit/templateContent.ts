import type {
  SavedDraft,
  TemplateMessage,
  TemplateScope,
  TemplateSDK,
  TemplateType,
} from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { Person } from 'corvane-spec';
import { parseInertHtml } from 'corvane-utils/dom';
import isEmail from 'validator/lib/isEmail.js';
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
  templateName: string;
  subject: string;
  /** HTML whose images can be loaded. */
  content: string;
  inlineAttachments?: InlineAttachments;
  files?: TemplateFiles;
  recipientList: RecipientLists;
  /** Those of the stored template, if `recipientList` comes from a backup. */
  storedRecipients?: RecipientLists;
  /** `separatedSend` is ours; the rest passes through. */
  extensions?: TemplateMessage['extensions'];
  scope?: TemplateScope;
  /** What the mail says that the template is made from. */
  mailText?: string;
}

/** What a template's backup on this computer has of it. */
export type KeptTemplate = Pick<
  TemplateContent,
  'templateName' | 'subject' | 'recipientList' | 'extensions' | 'content' | 'mailText'
>;

export function toKeptTemplate(template: TemplateContent): KeptTemplate {
  const { templateName, subject, recipientList, extensions, content, mailText } = template;
  return { templateName, subject, recipientList, extensions, content, mailText };
}

/** Creates a draft on the service, and resolves to its content. */
export type PrepareTemplateContent = (type: TemplateType) => Promise<EitherResult<TemplateContent>>;

/** The service takes no longer name. */
const maxNameLength = 100;

/**
 * Whether somebody can be added to a template; a mail's draft can hold entries that aren't addresses yet.
 * Those of mail groups can exceed the usual length.
 */
export const hasAddress = ({ email }: Person): boolean =>
  isEmail(email, { ignore_max_length: true });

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
    templateName,
    subject,
    content,
    recipientList,
    extensions,
    scope,
    ...attachments,
  });
}

export function createPrepareTemplateContentForEditingByEmptyContent(
  templateSDK: TemplateSDK,
): PrepareTemplateContent {
  return async (type) =>
    toDraftId(await templateSDK.createTemplateDraftByContent({ type, message: {} })).applyOnOk(
      (id) => ({
        id,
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
    return loadDraft(service, await service.templateSDK.createTemplateDraftByTemplateId(source));
  };
}

export interface TemplateMailSource {
  apiOrigin: string;
  getMailId: () => Promise<EitherResult<SavedDraft>>;
  isSeparatedSend: boolean;
  onProcessMailContent?: (html: string) => string;
}

export function createPrepareTemplateContentForEditingByMailId({
  getMailId,
  isSeparatedSend,
  onProcessMailContent = (html) => html,
  ...service
}: Service & TemplateMailSource): PrepareTemplateContent {
  return async (type) => {
    const saved = await getMailId();
    if (saved.isErr()) return saved;
    const mailId = saved.value.draftMailId;
    const draft = await service.templateSDK.createTemplateDraftByMailId({ type, mailId });
    return (await loadDraft(service, draft)).applyOnOk((loaded) => ({
      ...loaded,
      templateName: loaded.subject.slice(0, maxNameLength).trim(),
      recipientList: {
        to: loaded.recipientList.to.filter(hasAddress),
        cc: loaded.recipientList.cc.filter(hasAddress),
        bcc: loaded.recipientList.bcc.filter(hasAddress),
      },
      content: onProcessMailContent(loaded.content),
      extensions: { ...loaded.extensions, separatedSend: isSeparatedSend },
      mailText: `${loaded.subject}\n${parseInertHtml(loaded.content).body.textContent}`,
    }));
  };
}
